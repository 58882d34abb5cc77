export { Onboarding as default } from '@/shell/later-screens'
