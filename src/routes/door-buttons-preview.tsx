export { PreviewRedirect as default } from '@/shell/preview-redirect'
