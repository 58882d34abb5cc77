export { DeviceAdvanced as default } from '@/shell/later-screens'
