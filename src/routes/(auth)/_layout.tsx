export { AuthLayout as default } from '@/shell/pages/auth-layout'
