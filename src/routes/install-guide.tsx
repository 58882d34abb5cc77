export { InstallGuide as default } from '@/features/hubs/add/install-guide'
