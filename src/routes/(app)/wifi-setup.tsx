export { WifiSetup as default } from '@/features/hubs/wifi/wifi-setup'
