export { GlassLab as default } from '@/features/lab/glass/glass-lab'
