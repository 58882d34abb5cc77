export { KeypadScreen as default } from '@/shell/later-screens'
