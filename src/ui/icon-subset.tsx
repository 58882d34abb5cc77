import createIconSet from '@expo/vector-icons/createIconSet'
import MCI_GLYPHS from './mci-glyphs.json'

export { MCI_GLYPHS }
export type MciIconName = keyof typeof MCI_GLYPHS

/** The few symbols that the main icon font lacks: Wi-Fi strengths and gestures. */
export const MciIcon = createIconSet(
  MCI_GLYPHS,
  'MaterialCommunityIcons-subset',
  require('../../assets/fonts/MaterialCommunityIcons-subset.ttf'),
)
