export { redirectSystemPath } from '@/shell/start/system-links'
