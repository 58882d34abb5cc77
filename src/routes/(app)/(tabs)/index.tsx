export { Home as default } from '@/shell/later-screens'
