export { AddHouse as default } from '@/features/onboarding/create-house'
