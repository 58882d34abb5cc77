export { BluetoothUnlock as default } from '@/features/account/unlock-mode/bluetooth-unlock'
