export { AddSensor as default } from '@/shell/later-screens'
