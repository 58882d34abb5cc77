export { NotifSettings as default } from '@/features/account/inbox/notif-settings'
