export { Home as default } from '@/features/home/page/home'
