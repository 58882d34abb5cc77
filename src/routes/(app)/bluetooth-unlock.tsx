export { BluetoothUnlock as default } from '@/shell/later-screens'
