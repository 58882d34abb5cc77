export { CompleteProfile as default } from '@/shell/later-screens'
