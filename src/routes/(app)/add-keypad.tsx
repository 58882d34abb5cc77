export { AddKeypad as default } from '@/features/accessories/keypad/add-keypad'
