import { later } from '@/shell/later-page'

export default later('/(app)/unlock')
