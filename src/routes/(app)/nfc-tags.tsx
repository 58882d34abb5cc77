export { NfcTags as default } from '@/shell/later-screens'
