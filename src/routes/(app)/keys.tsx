export { Keys as default } from '@/shell/later-screens'
