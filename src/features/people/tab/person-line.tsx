import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { Row } from '@/ui/list'
import { radius, space, useTheme } from '@/ui/theme'

interface PersonLineProps {
  avatar: { name: string; color?: string }
  title: ReactNode
  caption?: ReactNode
  captionColor?: string
  /** A second caption, for what needs attention. */
  note?: string
  trailing?: ReactNode
  dimmed?: boolean
  onPress?(): void
}

export function PersonLine(line: PersonLineProps) {
  const { c } = useTheme()
  const { avatar, title, caption, captionColor, note, trailing, dimmed, onPress } = line
  return (
    <Row
      leading={
        <View style={dimmed && styles.dimmed}>
          <Avatar {...avatar} size={42} />
        </View>
      }
      trailing={trailing}
      onPress={onPress}
      style={styles.line}
    >
      {typeof title === 'string' ? (
        <AppText variant="label" weight="bold">
          {title}
        </AppText>
      ) : (
        title
      )}
      {caption !== undefined && caption !== '' && (
        <AppText variant="caption" color={captionColor ?? c.textDim}>
          {caption}
        </AppText>
      )}
      {note !== undefined && (
        <AppText variant="caption" color={c.warmInk}>
          {note}
        </AppText>
      )}
    </Row>
  )
}

interface TagProps {
  label: string
  inviting?: boolean
  style?: StyleProp<ViewStyle>
}

/** Says what somebody is, or with `inviting` what a press of the line is for. */
export function Tag({ label, inviting = false, style }: TagProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.tag, { backgroundColor: inviting ? c.accent : c.accentSoft }, style]}>
      <AppText variant="caption" weight="bold" color={inviting ? c.onAccent : c.accent} numberOfLines={1}>
        {label}
      </AppText>
    </View>
  )
}

/** At the end of a line that leads to a page. */
export function Onward({ tag, style }: { tag?: string; style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  const { forward } = useChevrons()
  return (
    <View style={[styles.onward, { flexDirection: useRowDir() }, style]}>
      {tag !== undefined && <Tag label={tag} />}
      <Icon name={forward} size={18} color={c.textFaint} />
    </View>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: 62, paddingVertical: space.sm + 2 },
  dimmed: { opacity: 0.5 },
  tag: {
    minHeight: 26,
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: 2,
    borderRadius: radius.full,
  },
  onward: { alignItems: 'center', gap: space.sm },
})
