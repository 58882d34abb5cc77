import toBrowser from 'react-native-web/dist/exports/StyleSheet/compiler/createReactDOMStyle'

const GROWING = ['fontSize', 'lineHeight', 'letterSpacing']

/** Letters and lines of every style grow with the phone's setting, or with what their text allows. */
export default function growingStyle(style, isInline) {
  const made = toBrowser(style, isInline)
  for (const name of GROWING)
    if (made[name] !== undefined) made[name] = `calc(${made[name]} * var(--text, var(--phone-text, 1)))`
  return made
}
