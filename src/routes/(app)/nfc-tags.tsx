export { NfcTags as default } from '@/features/accessories/tags/nfc-tags'
