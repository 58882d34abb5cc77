export { QuickUnlock as default } from '@/features/unlock/quick-unlock'
