export { Invite as default } from '@/features/people/invite/invite'
