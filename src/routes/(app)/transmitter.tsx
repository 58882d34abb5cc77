export { Transmitter as default } from '@/features/accessories/radio-codes/transmitter'
