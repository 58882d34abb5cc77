export { PlainStack as default } from '@/shell/pages/plain-stack'
