export { Bench as default } from '@/shell/later-screens'
