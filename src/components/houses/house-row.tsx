import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { House } from '@/model/records/house'
import { AppText } from '@/ui/app-text'
import { chosen } from '@/ui/chosen'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, liquidPill, radius, space, useTheme } from '@/ui/theme'

interface HouseRowProps {
  house: House
  selected: boolean
  onPress(): void
  /** Adds a button for the house's options. */
  onMenu?(): void
}

export function HouseRow({ house, selected, onPress, onMenu }: HouseRowProps) {
  const theme = useTheme()
  const { c, g } = theme
  const { t } = useT()
  const flexDirection = useRowDir()
  return (
    <MirroredRow style={[styles.row, selected && liquidPill(theme, radius.cardInner)]}>
      <PressableScale
        role="button"
        {...chosen(selected)}
        onPress={onPress}
        style={[styles.house, { flexDirection }]}
      >
        <View style={[glassWell(theme, radius.full), styles.icon]}>
          <Icon name="home-outline" size={19} color={selected ? g.hiTint : c.textDim} />
        </View>
        <View style={styles.texts}>
          <AppText variant="label" weight="bold" numberOfLines={1}>
            {house.name}
          </AppText>
          {house.address ? (
            <AppText variant="caption" color={c.textDim} numberOfLines={1}>
              {house.address}
            </AppText>
          ) : null}
        </View>
        {selected && <Icon name="checkmark" size={20} color={g.hiTint} />}
      </PressableScale>
      {onMenu && (
        <PressableScale
          role="button"
          aria-label={`${t('house.menu.title')} · ${house.name}`}
          onPress={onMenu}
          hitSlop={4}
          style={styles.menu}
        >
          <Icon name="ellipsis-vertical" size={18} color={c.textDim} />
        </PressableScale>
      )}
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', borderRadius: radius.cardInner },
  house: { flex: 1, minHeight: 60, alignItems: 'center', gap: space.md, padding: space.sm + 2 },
  icon: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0 },
  menu: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
})
