export { PairParking as default } from '@/shell/later-screens'
