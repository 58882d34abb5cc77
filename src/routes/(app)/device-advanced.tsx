export { DeviceAdvanced as default } from '@/features/hubs/settings/advanced/device-advanced'
