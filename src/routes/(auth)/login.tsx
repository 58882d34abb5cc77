export { Login as default } from '@/shell/later-screens'
