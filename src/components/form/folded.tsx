/*
 * Shows a pressable title and, while open, the children below it. The open state is kept here and
 * isn't reported to the parent.
 */
import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'

interface FoldedProps {
  title: string
  defaultOpen?: boolean
  children: ReactNode
}

/** What few people need, behind a title that opens it. */
export function Folded({ title, defaultOpen = false, children }: FoldedProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  // `defaultOpen` counts at the first render alone; changing it later neither opens nor closes the
  // section.
  const [isOpen, setOpen] = useState(defaultOpen)
  // Closing unmounts the children, so state kept inside them is lost, and input that must survive
  // belongs in a parent. The fragment makes title and children direct items of the parent's
  // layout, gaps included.
  return (
    <>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        hitSlop={10}
        onPress={() => setOpen(!isOpen)}
        style={[styles.title, { flexDirection }]}
      >
        <AppText variant="label" weight="bold" color={c.accent} style={styles.text}>
          {title}
        </AppText>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color={c.accent} />
      </Pressable>
      {isOpen && children}
    </>
  )
}

const styles = StyleSheet.create({
  title: { alignItems: 'center', justifyContent: 'space-between', gap: space.sm },
  text: { flexShrink: 1 },
})
