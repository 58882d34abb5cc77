export { HomeLocation as default } from '@/shell/later-screens'
