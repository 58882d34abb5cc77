export { Transmitter as default } from '@/shell/later-screens'
