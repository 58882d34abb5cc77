export { PlainStack as default } from '@/shell/plain-stack'
