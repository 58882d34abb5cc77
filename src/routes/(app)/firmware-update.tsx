export { FirmwareUpdate as default } from '@/shell/later-screens'
