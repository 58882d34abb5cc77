export { Keys as default } from '@/features/account/keys/keys'
