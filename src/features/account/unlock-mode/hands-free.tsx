import { Pressable, StyleSheet, View } from 'react-native'
import { RowsCard, Section, SectionNote } from '@/components/rows/section'
import { inDigits } from '@/i18n/digits'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { openRoute } from '@/navigation/open-route'
import { type HandsFreeStrategy, useSettings } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'
import { GeofenceMap } from '../home-location/geofence-map'
import { RadioRows } from './radio-rows'

const STRATEGIES: HandsFreeStrategy[] = ['geofence', 'ble']
const HOME_LOCATION = '/(app)/home-location'

interface HandsFreeProps {
  strategy: HandsFreeStrategy
  onChange(strategy: HandsFreeStrategy): void
}

/** For phones that were set so by an older version of the app. The mode does nothing any more. */
export function HandsFree({ strategy, onChange }: HandsFreeProps) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <>
      <SectionNote color={c.warmInk} style={styles.ended}>
        {t('mode.handsfree.warn')}
      </SectionNote>
      <Section title={t('hf.strategy')}>
        <RowsCard>
          <RadioRows
            label={t('hf.strategy')}
            options={STRATEGIES.map(value => ({
              value,
              title: t(`hf.${value}`),
              desc: t(`hf.${value}.desc`),
            }))}
            value={strategy}
            onChange={onChange}
          />
        </RowsCard>
      </Section>
      {strategy === 'geofence' && (
        <Section title={t('loc.title')}>
          <HomePlace />
        </Section>
      )}
    </>
  )
}

function HomePlace() {
  const { c } = useTheme()
  const { t, lang } = useT()
  const flexDirection = useRowDir()
  const home = useSettings(settings => settings.home)
  const radius = useSettings(settings => settings.geofenceRadius)
  if (!home)
    return (
      <>
        <Button
          title={t('hf.setHome')}
          variant="secondary"
          fullWidth
          onPress={() => openRoute(HOME_LOCATION)}
        />
        <SectionNote color={c.warmInk}>{t('hf.homeNeeded')}</SectionNote>
      </>
    )
  return (
    <Pressable role="button" onPress={() => openRoute(HOME_LOCATION)} style={styles.place}>
      <GeofenceMap {...home} radius={radius} style={styles.map} />
      <View style={[styles.line, { flexDirection }]}>
        <Icon name="location" size={16} color={c.textDim} />
        <AppText variant="caption" color={c.textDim}>
          {`${inDigits(String(radius), lang)} ${t('loc.meters')} · ${t('loc.tapToEdit')}`}
        </AppText>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  ended: { marginTop: space.lg },
  place: { gap: space.sm },
  map: { height: 150 },
  line: { alignItems: 'center', gap: space.xs },
})
