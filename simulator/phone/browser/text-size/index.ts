import { Dimensions } from 'react-native'
import { phone } from '../../device'

/**
 * The phone's setting for the size of text, which browsers don't have: `useWindowDimensions()` tells `fontScale`, and
 * styles grow with it (`styles.js` and `text.js` stand before those of react-native-web, see metro.config.js).
 */
export function followTextSize() {
  const tell = ({ window }: { window: { fontScale: number } }) => {
    window.fontScale = phone.now.fontScale
  }
  tell({ window: Dimensions.get('window') })
  // The first to hear of a change: what the others get has the size, too.
  Dimensions.addEventListener('change', tell)

  document.documentElement.style.setProperty('--phone-text', String(phone.now.fontScale))
  // Android starts the screen anew, too.
  phone.watch('fontScale', () => location.reload())
}
