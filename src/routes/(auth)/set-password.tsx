export { SetPassword as default } from '@/shell/later-screens'
