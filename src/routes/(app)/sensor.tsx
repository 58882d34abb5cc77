export { SensorScreen as default } from '@/shell/later-screens'
