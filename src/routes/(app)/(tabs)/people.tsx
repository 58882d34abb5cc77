export { People as default } from '@/shell/later-screens'
