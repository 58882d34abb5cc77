import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { radius, space, useTheme } from '@/ui/theme'

interface NoteBoxProps {
  icon?: IconName
  title?: string
  body: string
  isDanger?: boolean
}

/** What is good to know before what stands below it. */
export function NoteBox({ icon = 'information-circle-outline', title, body, isDanger }: NoteBoxProps) {
  const { c } = useTheme()
  const ink = isDanger ? c.danger : c.accent
  const box = isDanger
    ? { backgroundColor: c.dangerSoft, borderColor: c.danger }
    : { backgroundColor: c.accentSoft, borderColor: c.accentBorder }
  return (
    <View style={[styles.box, box, { flexDirection: useRowDir() }]}>
      <Icon name={icon} size={20} color={ink} />
      <View style={styles.words}>
        {title && (
          <AppText variant="label" weight="bold" color={ink}>
            {title}
          </AppText>
        )}
        <AppText variant="caption">{body}</AppText>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { gap: space.sm, padding: space.md, borderWidth: 1, borderRadius: radius.field },
  words: { flex: 1, gap: 2 },
})
