export { WifiSetup as default } from '@/shell/later-screens'
