export { Profile as default } from '@/shell/later-screens'
