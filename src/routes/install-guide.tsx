import { later } from '@/shell/pages/later-page'

export default later('/install-guide')
