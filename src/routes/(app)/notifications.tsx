export { Notifications as default } from '@/shell/later-screens'
