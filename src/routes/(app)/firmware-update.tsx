export { FirmwareUpdate as default } from '@/features/firmware/firmware-update'
