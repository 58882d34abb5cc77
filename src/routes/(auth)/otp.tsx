export { Otp as default } from '@/shell/later-screens'
