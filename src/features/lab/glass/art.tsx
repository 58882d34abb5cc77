import { StyleSheet, View, type ViewStyle } from 'react-native'
import { LabText } from './lab-text'

const circle = (size: number, backgroundColor: string, place: ViewStyle): ViewStyle => ({
  position: 'absolute',
  width: size,
  height: size,
  borderRadius: size / 2,
  backgroundColor,
  ...place,
})

const CIRCLES = [
  circle(190, '#0A68FE', { left: -30, top: -20 }),
  circle(170, '#E8368F', { right: -40, top: 30 }),
  circle(150, '#FF9F1C', { left: 90, top: 150 }),
  circle(190, '#22B07D', { right: 10, bottom: -50 }),
]
const STRIPES = [0, 1, 2, 3, 4, 5, 6, 7]

/** Something colourful with edges and letters: glass shows what it does only before such a picture. */
export const Art = () => (
  <View style={styles.art} aria-hidden>
    {CIRCLES.map(style => (
      <View key={String(style.backgroundColor)} style={style} />
    ))}
    {STRIPES.map(i => (
      <View
        key={i}
        style={[styles.stripe, { top: 14 + 40 * i, backgroundColor: i % 2 ? '#10204044' : '#FFFFFF99' }]}
      />
    ))}
    <LabText size={64} weight="900" color="#10204033" numberOfLines={1} style={styles.letters}>
      ZEMI 123
    </LabText>
  </View>
)

const styles = StyleSheet.create({
  art: { flex: 1, backgroundColor: '#E9EEFB' },
  stripe: { position: 'absolute', left: 0, right: 0, height: 8 },
  letters: { position: 'absolute', left: 14, top: 118 },
})
