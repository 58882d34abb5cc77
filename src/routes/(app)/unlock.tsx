export { Unlock as default } from '@/shell/later-screens'
