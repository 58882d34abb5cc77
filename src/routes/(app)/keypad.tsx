export { KeypadPage as default } from '@/features/accessories/keypad/keypad-page'
