export { DeviceReady as default } from '@/features/hubs/add/device-ready'
