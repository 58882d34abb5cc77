export { DeleteAccount as default } from '@/features/account/deletion/delete-account'
