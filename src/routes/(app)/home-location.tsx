export { HomeLocation as default } from '@/features/account/home-location/home-location'
