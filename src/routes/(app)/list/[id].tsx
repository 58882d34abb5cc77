export { ListDetail as default } from '@/features/people/list/list-detail'
