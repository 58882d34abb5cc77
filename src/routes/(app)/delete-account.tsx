export { DeleteAccountScreen as default } from '@/shell/later-screens'
