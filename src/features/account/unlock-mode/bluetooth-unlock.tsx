import { StyleSheet, View } from 'react-native'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { useT } from '@/i18n/lookup'
import { doorChannel } from '@/model/doors/door-channel'
import { useGoBack } from '@/navigation/go-back'
import { openRoute } from '@/navigation/open-route'
import { facts } from '@/platform'
import { NEAR_SCAN_SUPPORTED } from '@/services/arrival/close-scan'
import { RSSI_PRESETS, useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { GlassCard } from '@/ui/glass-card'
import { GlassScreen } from '@/ui/glass-screen'
import { WebNativeOnly } from '@/ui/native-only'
import { ProximitySlider } from '@/ui/proximity-slider'
import { space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { HandsFree } from './hands-free'
import { HealthChecklist } from './health-checklist'
import { RadioRows } from './radio-rows'
import { useUnlockDraft } from './unlock-draft'

export const BluetoothUnlock = () => (facts.IS_WEB ? <WebNativeOnly /> : <BluetoothUnlockScreen />)

const MODES = ['tap', 'auto'] as const
const TARGETS = ['main', 'garage', 'ask'] as const
const STOPS = RSSI_PRESETS.map(({ value }) => value)
const CALIBRATE = '/(app)/calibrate'

/** How doors open without a hold. All but the notice near a door waits for "Save". */
function BluetoothUnlockScreen() {
  const { t } = useT()
  const goBack = useGoBack()
  const { draft, change, save } = useUnlockDraft()
  const leave = () => {
    save()
    goBack()
  }
  return (
    <GlassScreen>
      <DetailHeader
        title={t('settings.unlockMode')}
        titleLines={2}
        subtitle={t('unlockMode.sub')}
        onBack={goBack}
      />
      <RowsCard>
        <RadioRows
          label={t('settings.unlockMethod')}
          options={MODES.map(value => ({ value, title: t(`mode.${value}`), desc: t(`mode.${value}.desc`) }))}
          value={draft.bleMode}
          onChange={bleMode => change({ bleMode })}
        />
      </RowsCard>
      {draft.bleMode !== 'tap' && <Arrival draft={draft} change={change} />}
      {draft.bleMode === 'tap' && NEAR_SCAN_SUPPORTED && <NearNotice />}
      <Button title={t('common.save')} fullWidth style={styles.save} onPress={leave} />
    </GlassScreen>
  )
}

function NearNotice() {
  const { t } = useT()
  const isOn = useSettings(settings => settings.notifyWhenClose)
  const setOn = useSettings(settings => settings.setNotifyWhenClose)
  const title = t('near.notify.enable')
  return (
    <>
      <View style={styles.notice}>
        <RowsCard>
          <SettingsRow
            icon="notifications-outline"
            title={title}
            sub={t('near.notify.enableHint')}
            trailing={<Toggle aria-label={title} value={isOn} onValueChange={setOn} />}
          />
        </RowsCard>
      </View>
      {isOn && <HealthChecklist needsBattery />}
    </>
  )
}

type ArrivalProps = Pick<ReturnType<typeof useUnlockDraft>, 'draft' | 'change'>

/** For doors that open by themselves: which one, and from how far. */
function Arrival({ draft: { bleMode, handsFreeStrategy, nearTarget, rssiThreshold }, change }: ArrivalProps) {
  const { c } = useTheme()
  const { t } = useT()
  const hasGarage = useStore(({ modules }) =>
    modules.some(
      ({ myCanGarage, endpoints }) =>
        myCanGarage && endpoints.some(endpoint => doorChannel(endpoint) === 'remote'),
    ),
  )
  return (
    <>
      {hasGarage && (
        <Section title={t('near.target.title')}>
          <RowsCard>
            <RadioRows
              label={t('near.target.title')}
              options={TARGETS.map(value => ({
                value,
                title: t(`near.target.${value}`),
                desc: t(`near.target.${value}.desc`),
              }))}
              value={nearTarget}
              onChange={target => change({ nearTarget: target })}
            />
          </RowsCard>
        </Section>
      )}
      {bleMode === 'handsfree' && (
        <HandsFree
          strategy={handsFreeStrategy}
          onChange={strategy => change({ handsFreeStrategy: strategy })}
        />
      )}
      <Section title={t('hf.proximity')}>
        <GlassCard style={styles.proximity}>
          <ProximitySlider
            stops={STOPS}
            value={rssiThreshold}
            onChange={dbm => change({ rssiThreshold: dbm })}
            startLabel={t('prox.near')}
            endLabel={t('prox.far')}
          />
          <AppText variant="caption" color={c.textDim}>
            {t('hf.proximityHint')}
          </AppText>
          <Button variant="ghost" title={t('cal.calibrate')} onPress={() => openRoute(CALIBRATE)} />
        </GlassCard>
      </Section>
      <HealthChecklist />
    </>
  )
}

const styles = StyleSheet.create({
  notice: { marginTop: space.lg },
  proximity: { padding: space.lg, gap: space.sm },
  save: { marginTop: space.xl },
})
