export { DeviceReady as default } from '@/shell/later-screens'
