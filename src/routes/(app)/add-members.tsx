export { AddMembers as default } from '@/features/people/add-members'
