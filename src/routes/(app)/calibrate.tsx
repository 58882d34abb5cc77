export { Calibrate as default } from '@/shell/later-screens'
