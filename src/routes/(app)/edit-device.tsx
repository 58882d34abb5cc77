export { EditDevice as default } from '@/shell/later-screens'
