export { CompleteProfile as default } from '@/features/signin/complete-profile'
