export { PairParking as default } from '@/features/accessories/parking/pair-parking'
