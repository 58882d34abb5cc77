export { AppUpdateScreen as default } from '@/shell/later-screens'
