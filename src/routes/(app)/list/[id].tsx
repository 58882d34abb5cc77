export { ListDetail as default } from '@/shell/later-screens'
