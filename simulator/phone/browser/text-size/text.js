import { forwardRef } from 'react'
import Text from 'react-native-web/dist/exports/Text/index.js'

/** Some texts don't grow, or only so far. */
export default forwardRef(function HeldText(props, ref) {
  'use no memo' // what it calls has hooks
  const { allowFontScaling, maxFontSizeMultiplier: most, style } = props
  if (allowFontScaling !== false && !most) return Text.render(props, ref)
  const size = allowFontScaling === false ? '1' : `min(var(--phone-text, 1), ${most})`
  return Text.render({ ...props, style: [style, { '--text': size }] }, ref)
})
