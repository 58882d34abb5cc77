export { ChangePassword as default } from '@/features/account/password/change-password'
