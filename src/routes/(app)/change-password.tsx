export { ChangePasswordScreen as default } from '@/shell/later-screens'
