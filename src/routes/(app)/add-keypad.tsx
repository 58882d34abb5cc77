export { AddKeypad as default } from '@/shell/later-screens'
