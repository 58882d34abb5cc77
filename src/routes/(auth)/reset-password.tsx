export { ResetPassword as default } from '@/features/signin/reset-password'
