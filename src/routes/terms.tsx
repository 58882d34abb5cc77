export { Terms as default } from '@/shell/later-screens'
