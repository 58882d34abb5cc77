export { PreviewRedirect as default } from '@/shell/redirects'
