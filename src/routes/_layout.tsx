export { RootLayout as default } from '@/shell/pages/root-layout'
export { ErrorBoundary } from '@/shell/start/error-boundary'
