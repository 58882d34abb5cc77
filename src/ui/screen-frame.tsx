import { KeyboardAvoidingView, StyleSheet, View, type ViewProps } from 'react-native'
import { useInsets } from '@/platform'
import { useFwBannerHeight } from '@/settings/fw-screen-state'
import { MeshBackground } from './backdrop/mesh-background'
import { useTheme } from './theme'

/** What every page stands on: background, safe area (not at the bottom, where content scrolls) and keyboard. */
export function ScreenFrame({ style, children, ...area }: ViewProps) {
  const { c } = useTheme()
  const { top, left, right } = useInsets()
  const bannerHeight = useFwBannerHeight()
  return (
    <View style={[styles.fill, { backgroundColor: c.bg }]}>
      <MeshBackground />
      <View
        {...area}
        style={[
          styles.fill,
          { paddingTop: bannerHeight > 0 ? 0 : top, paddingLeft: left, paddingRight: right },
          style,
        ]}
      >
        <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={bannerHeight} style={styles.fill}>
          {children}
        </KeyboardAvoidingView>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
