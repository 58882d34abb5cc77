import { StyleSheet } from 'react-native'
import { AddRow } from '@/components/rows/add-row'
import { SectionNote } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import type { House } from '@/model/records/house'
import { openRoute } from '@/navigation/open-route'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { StepTitle } from './step-title'

interface HouseStepProps {
  eligible: House[]
  house: House | undefined
  choose(houseId: number): void
  onNext(): void
}

export function HouseStep({ eligible, house, choose, onNext }: HouseStepProps) {
  const { c } = useTheme()
  const { t } = useT()
  const addHouse = () => openRoute('/(app)/add-house')
  if (!house)
    return (
      <>
        <StepTitle text={t('addDevice.stepHouse')} />
        <SectionNote>{t('addDevice.noHouses')}</SectionNote>
        <AddRow title={t('house.add')} onPress={addHouse} />
      </>
    )
  return (
    <>
      <StepTitle text={t('addDevice.stepHouse')} />
      <MirroredRow style={styles.houses}>
        {eligible.map(({ id, name }) => {
          const isOn = id === house.id
          return (
            <Chip
              key={id}
              label={name}
              icon={<Icon name="home-outline" size={15} color={isOn ? c.accent : c.textDim} />}
              active={isOn}
              onPress={() => choose(id)}
            />
          )
        })}
        <Chip
          label={t('house.add')}
          icon={<Icon name="add" size={16} color={c.accent} />}
          onPress={addHouse}
          style={[styles.add, { borderColor: c.accentBorder }]}
        />
      </MirroredRow>
      <Button title={t('addDevice.continue')} fullWidth onPress={onNext} />
    </>
  )
}

const styles = StyleSheet.create({
  houses: { flexWrap: 'wrap', gap: space.sm, rowGap: space.md },
  add: { borderStyle: 'dashed', borderWidth: 1.5 },
})
