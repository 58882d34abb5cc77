export { CreateHouse as default } from '@/features/onboarding/create-house'
