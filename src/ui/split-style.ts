import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

/** Divides a style between two views: the one that stands among its siblings, and the one within that is drawn. */
export function splitStyle(style: StyleProp<ViewStyle>, outerKeys: readonly (keyof ViewStyle)[]) {
  const all = Object.entries(StyleSheet.flatten(style) ?? {})
  const isOuter = ([key]: [string, unknown]) => outerKeys.includes(key as keyof ViewStyle)
  return {
    outer: Object.fromEntries(all.filter(isOuter)) as ViewStyle,
    inner: Object.fromEntries(all.filter(entry => !isOuter(entry))) as ViewStyle,
  }
}
