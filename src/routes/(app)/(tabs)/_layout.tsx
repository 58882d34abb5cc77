export { TabsLayout as default } from '@/shell/pages/tabs-layout'

export const unstable_settings = { anchor: 'index' }
