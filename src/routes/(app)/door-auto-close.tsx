export { DoorAutoClose as default } from '@/shell/later-screens'
