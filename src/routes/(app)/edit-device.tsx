export { DeviceSettings as default } from '@/features/hubs/settings/device-settings'
