export { AddMembers as default } from '@/shell/later-screens'
