export { AppLayout as default } from '@/shell/pages/app-layout'
