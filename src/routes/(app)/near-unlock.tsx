export { NearUnlock as default } from '@/shell/later-screens'
