export { Notifications as default } from '@/features/account/inbox/notifications'
