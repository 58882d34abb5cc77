export { Privacy as default } from '@/shell/later-screens'
