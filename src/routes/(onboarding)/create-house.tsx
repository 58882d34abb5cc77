export { CreateHouse as default } from '@/shell/later-screens'
