export { Otp as default } from '@/features/signin/otp'
