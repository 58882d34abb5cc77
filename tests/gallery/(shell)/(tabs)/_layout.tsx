export { TabsLayout as default } from '@/shell/pages/tabs-layout'
