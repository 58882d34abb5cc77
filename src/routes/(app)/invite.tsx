export { Invite as default } from '@/shell/later-screens'
