export { Bench as default } from '@/features/lab/bench/bench'
