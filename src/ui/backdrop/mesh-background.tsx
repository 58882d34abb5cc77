import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../theme'

const pictures = {
  light: require('../../../assets/images/art/mesh-light.webp'),
  dark: require('../../../assets/images/art/mesh-dark.webp'),
}

/** The soft picture behind every page: glass needs something to be in front of. */
export function MeshBackground() {
  const { dark } = useTheme()
  return (
    <View style={styles.layer} aria-hidden>
      <Image
        source={dark ? pictures.dark : pictures.light}
        contentFit="cover"
        transition={null}
        style={StyleSheet.absoluteFill}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
})
