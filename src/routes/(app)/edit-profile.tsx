export { EditProfile as default } from '@/shell/later-screens'
