export { AddDevice as default } from '@/shell/later-screens'
