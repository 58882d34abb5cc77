export { Index as default } from '@/shell/pages/redirects'
