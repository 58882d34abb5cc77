/*
 * Draws the top row of a calendar page: an arrow on either side of a title that can be pressed. It
 * holds no state; the caller decides what the title and the arrows do, and `open` merely turns the
 * small chevron and sets `aria-expanded`.
 */
import { Pressable, StyleSheet } from 'react-native'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { StepButton } from './buttons'

/**
 * Spread straight onto `StepButton`, so these names must match its props. The icon is missing here
 * because the header picks it by reading direction.
 */
interface Arrow {
  /** Where it leads. */
  label: string
  disabled?: boolean
  onPress(): void
}

interface CalendarHeaderProps {
  title: string
  /** Whether the choice behind the title is open. */
  open: boolean
  /**
   * Called on a press whether `open` is true or false, so the caller has to tell opening from
   * closing.
   */
  onTitle(): void
  back: Arrow
  forward: Arrow
}

export function CalendarHeader({ title, open, onTitle, back, forward }: CalendarHeaderProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  const chevrons = useChevrons()
  return (
    <MirroredRow style={styles.row}>
      <StepButton icon={chevrons.back} {...back} />
      <Pressable
        role="button"
        aria-expanded={open}
        hitSlop={12}
        onPress={onTitle}
        style={[styles.title, { flexDirection }]}
      >
        <AppText weight="bold" center style={styles.text}>
          {title}
        </AppText>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={16} color={c.textDim} />
      </Pressable>
      <StepButton icon={chevrons.forward} {...forward} />
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', gap: space.sm, marginBottom: space.md },
  title: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.xs },
  text: { flexShrink: 1 },
})
