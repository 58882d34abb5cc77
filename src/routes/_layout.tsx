export { ErrorBoundary } from '@/shell/error-boundary'
export { RootLayout as default } from '@/shell/root-layout'
