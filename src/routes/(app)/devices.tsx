export { Devices as default } from '@/features/hubs/settings/devices'
