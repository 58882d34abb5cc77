export { PreviewRedirect as default } from '@/shell/pages/redirects'
