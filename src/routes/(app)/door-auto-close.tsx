export { DoorAutoClose as default } from '@/features/hubs/auto-close/door-auto-close'
