export { GlassLab as default } from '@/shell/later-screens'
