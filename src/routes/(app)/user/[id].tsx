export { UserDetail as default } from '@/features/people/person/user-detail'
