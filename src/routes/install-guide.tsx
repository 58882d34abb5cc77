export { InstallGuide as default } from '@/shell/later-screens'
