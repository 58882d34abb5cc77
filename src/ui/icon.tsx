import createIconSet from '@expo/vector-icons/createIconSet'
import glyphs from './ionicons-glyphs.json'

/** An icon that is missing here comes in through `scripts/icons.mjs`. */
export type IconName = keyof typeof glyphs

export const Icon = createIconSet(
  glyphs,
  'Ionicons-subset',
  require('../../assets/fonts/Ionicons-subset.ttf'),
)
