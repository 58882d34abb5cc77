export { NearUnlock as default } from '@/features/unlock/near-unlock'
