import { StyleSheet } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { radius, space, useTheme } from '@/ui/theme'

/** Stands below a list, for one more of what it shows. */
export function AddRow({ title, onPress }: { title: string; onPress(): void }) {
  const { c } = useTheme()
  return (
    <PressableScale
      role="button"
      onPress={onPress}
      style={[styles.row, { flexDirection: useRowDir(), borderColor: c.accentBorder }]}
    >
      <Icon name="add" size={20} color={c.accent} />
      <AppText variant="label" weight="bold" color={c.accent}>
        {title}
      </AppText>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    padding: space.md,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: radius.cardInner,
  },
})
