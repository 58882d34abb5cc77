export { UserDetail as default } from '@/shell/later-screens'
