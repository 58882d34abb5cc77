export { InvitePage as default } from '@/features/people/invite/invite'
