export { Profile as default } from '@/features/account/settings/profile'
