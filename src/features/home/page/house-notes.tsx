import { useT } from '@/i18n/lookup'
import { useHouseStore, useSelectedHouse } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { PressableScale } from '@/ui/pressable-scale'
import { useTheme } from '@/ui/theme'
import { chooseHouse, useHomeSignals } from '../hold/home-signals'

/** Says that Home shows another house because it is near, or offers to. */
export function HouseNotes() {
  const { c } = useTheme()
  const { t } = useT()
  const { switchedTo, offered } = useHomeSignals()
  const house = useSelectedHouse()
  const other = useHouseStore(({ houses }) => houses.find(({ id }) => id === offered))
  return (
    <>
      {house && house.id === switchedTo && (
        <AppText variant="caption" color={c.textDim} center role="status">
          {t('home.nearbyDefault', { name: house.name })}
        </AppText>
      )}
      {other && other.id !== house?.id && (
        <PressableScale role="button" hitSlop={14} onPress={() => chooseHouse(other.id)}>
          <AppText variant="caption" color={c.textDim} center>
            {t('home.nearHouse', { name: other.name })}
            {'  '}
            <AppText variant="caption" weight="bold" color={c.accent}>
              {t('home.nearHouse.switch')}
            </AppText>
          </AppText>
        </PressableScale>
      )}
    </>
  )
}
