export { AppUpdateScreen as default } from '@/features/account/app-update/app-update'
