export { People as default } from '@/features/people/tab/people'
