import { useRouter } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { HousePicker } from '@/components/houses/house-picker'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { House } from '@/model/records/house'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'

interface HouseSwitchProps {
  house: House
  houses: House[]
  onSelect(houseId: number): void
}

/** Names the house that is shown, and leads to the others where there are any. */
export function HouseSwitch({ house, houses, onSelect }: HouseSwitchProps) {
  const theme = useTheme()
  const { t } = useT()
  const router = useRouter()
  const flexDirection = useRowDir()
  const [picking, setPicking] = useState(false)
  return (
    <>
      {houses.length > 1 && (
        <PressableScale
          role="button"
          aria-label={`${t('house.switch')}: ${house.name}`}
          onPress={() => setPicking(true)}
          style={[glassSurface(theme, radius.full), styles.house, { flexDirection }]}
        >
          <AppText variant="label" weight="semi" numberOfLines={1} style={styles.name}>
            {house.name}
          </AppText>
          <Icon name="chevron-down" size={16} color={theme.c.textDim} />
        </PressableScale>
      )}
      <HousePicker
        visible={picking}
        onClose={() => setPicking(false)}
        houses={houses}
        selectedId={house.id}
        refetchOnSelect={false}
        onSelect={houseId => {
          onSelect(houseId)
          setPicking(false)
        }}
        onAdd={() => {
          setPicking(false)
          router.push('/(app)/add-house')
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({
  house: { minHeight: 40, maxWidth: 180, alignItems: 'center', gap: space.xs, paddingHorizontal: 14 },
  name: { flexShrink: 1 },
})
