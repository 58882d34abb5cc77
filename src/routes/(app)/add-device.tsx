export { AddDevice as default } from '@/features/hubs/add/add-device'
