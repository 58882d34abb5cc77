export { TabsLayout as default } from '@/shell/tabs-layout'

export const unstable_settings = { anchor: 'index' }
