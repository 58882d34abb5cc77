import { later } from '@/shell/pages/later-page'

export default later('/(app)/add-keypad')
