import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/i18n'
import { glassSurface } from '@/ui/glass'
import { Icon, type IconName } from '@/ui/icon'
import { radius, space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

const BADGE = 84

export function Badge({ icon, color }: { icon: IconName; color?: string }) {
  const theme = useTheme()
  return (
    <View style={[glassSurface(theme, BADGE / 2), styles.badge]}>
      <Icon name={icon} size={38} color={color ?? theme.c.accent} />
    </View>
  )
}

/** What is good to know before the choice below it. */
export function Note({ title, body }: { title?: string; body: string }) {
  const { c } = useTheme()
  return (
    <View
      style={[
        styles.note,
        { flexDirection: useRowDir(), backgroundColor: c.accentSoft, borderColor: c.accentBorder },
      ]}
    >
      <Icon name="information-circle-outline" size={20} color={c.accent} />
      <View style={styles.words}>
        {title && (
          <AppText variant="label" weight="bold" color={c.accent}>
            {title}
          </AppText>
        )}
        <AppText variant="caption">{body}</AppText>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  badge: { width: BADGE, height: BADGE, alignSelf: 'center', alignItems: 'center', justifyContent: 'center' },
  note: { gap: space.sm, padding: space.md, borderRadius: radius.field, borderWidth: 1 },
  words: { flex: 1, gap: 2 },
})
