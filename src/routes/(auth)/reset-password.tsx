export { ResetPassword as default } from '@/shell/later-screens'
