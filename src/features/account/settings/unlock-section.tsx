import { useState } from 'react'
import { PageRow } from '@/components/rows/page-row'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { NFC_TAGS_SUPPORTED } from '@/core/keys/native-unlock'
import { heardServerAt } from '@/core/keys/unlock-lease'
import { isTester, useAuthUser } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { autoCloseSummary } from '@/model/doors/auto-close-rules'
import { useOnArrival } from '@/navigation/arrival'
import { facts } from '@/platform'
import { endBatterySaving, isBatteryOptimized, NEAR_SCAN_SUPPORTED } from '@/services/arrival/close-scan'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { useByMinute } from '@/ui/now-tick'
import { useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { AppLockRows } from './app-lock-rows'
import { AutoCloseRow } from './auto-close-row'
import { toggleNotifyWhenClose } from './switches'

/** How doors open, and what protects them. */
export function UnlockSection() {
  const { t } = useT()
  const user = useAuthUser()
  const bleMode = useSettings(settings => settings.bleMode)
  const appLock = useSettings(settings => settings.appLock)
  const modules = useStore(store => store.modules)
  const savesBattery = useBatterySaving()
  const heardAt = useByMinute(heardServerAt)
  return (
    <Section title={t('settings.unlockMode')}>
      <RowsCard>
        <PageRow
          page="/(app)/bluetooth-unlock"
          icon="bluetooth"
          title={t('settings.unlockMethod')}
          sub={t(bleMode === 'tap' && appLock ? 'mode.summaryDesc.tap' : `mode.${bleMode}.desc`)}
          value={t(`mode.${bleMode}.short`)}
        />
        {bleMode === 'tap' && NEAR_SCAN_SUPPORTED && <NearNoticeRows savesBattery={savesBattery} />}
        {isTester(user) && NFC_TAGS_SUPPORTED && (
          <PageRow
            page="/(app)/nfc-tags"
            icon="pricetag-outline"
            title={t('nfc.row')}
            sub={t('nfc.rowSub')}
            value={t('nfc.testerBadge')}
          />
        )}
        <AutoCloseRow summary={autoCloseSummary(modules, heardAt)} />
        {!facts.IS_WEB && <AppLockRows />}
      </RowsCard>
    </Section>
  )
}

/** The phone doesn't tell by itself when its battery saving ends. */
function useBatterySaving() {
  const [savesBattery, setSavesBattery] = useState(false)
  useOnArrival(() => setSavesBattery(isBatteryOptimized() !== false))
  return savesBattery
}

function NearNoticeRows({ savesBattery }: { savesBattery: boolean }) {
  const { c } = useTheme()
  const { t } = useT()
  const isOn = useSettings(settings => settings.notifyWhenClose)
  const title = t('near.notify.enable')
  return (
    <>
      <SettingsRow
        icon="walk-outline"
        title={title}
        sub={t('near.notify.enableHint')}
        trailing={<Toggle aria-label={title} value={isOn} onValueChange={toggleNotifyWhenClose} />}
      />
      {isOn && savesBattery && (
        <SettingsRow
          icon="battery-dead-outline"
          title={t('near.battery.title')}
          sub={t('near.battery.hint')}
          value={t('health.fix')}
          valueColor={c.accent}
          // No arrow: it leads to no page.
          trailing={false}
          onPress={endBatterySaving}
        />
      )}
    </>
  )
}
