export { NotifSettings as default } from '@/shell/later-screens'
