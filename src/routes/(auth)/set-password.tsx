export { SetPassword as default } from '@/features/signin/set-password'
