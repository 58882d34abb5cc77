export { AddHouse as default } from '@/shell/later-screens'
