export { Activity as default } from '@/shell/later-screens'
