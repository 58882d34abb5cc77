import { StyleSheet } from 'react-native'
import { Ruled } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { useT } from '@/i18n/lookup'
import { APP_LOCK_GRACE_PRESETS, useSettings } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { Segmented } from '@/ui/segmented'
import { space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { toggleAppLock } from './switches'

/** Whether the app asks who holds the phone, and after which absence. */
export function AppLockRows() {
  const { t } = useT()
  const appLock = useSettings(settings => settings.appLock)
  const title = t('lock.toggle')
  return (
    <>
      <SettingsRow
        icon="finger-print"
        title={title}
        trailing={<Toggle aria-label={title} value={appLock} onValueChange={toggleAppLock} />}
      />
      {appLock && <Grace />}
    </>
  )
}

function Grace() {
  const { c } = useTheme()
  const { t } = useT()
  const graceMs = useSettings(settings => settings.appLockGraceMs)
  const setGraceMs = useSettings(settings => settings.setAppLockGraceMs)
  return (
    <Ruled style={styles.grace}>
      <AppText variant="caption" color={c.textDim}>
        {t('lock.grace')}
      </AppText>
      <Segmented
        options={APP_LOCK_GRACE_PRESETS.map(({ label, value }) => ({ label: t(label), value }))}
        value={graceMs}
        onChange={setGraceMs}
      />
    </Ruled>
  )
}

const styles = StyleSheet.create({ grace: { gap: space.sm, paddingVertical: space.md } })
