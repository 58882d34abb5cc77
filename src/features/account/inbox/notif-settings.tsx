import { useState } from 'react'
import { View } from 'react-native'
import { NotePill } from '@/components/note-pill'
import { RowsCard, Ruled, SectionNote } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { useOnArrival } from '@/navigation/arrival'
import { useGoBack } from '@/navigation/go-back'
import { facts } from '@/platform'
import { NOTIF_CATEGORIES, type NotifCategory, useSettings } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { DetailHeader } from '@/ui/detail-header'
import { Row } from '@/ui/list'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { CHECKS } from '../unlock-mode/checks'
import { chooseNotices } from './notice-choice'

/** Which notices the server sends to this phone. */
export function NotifSettings() {
  const { t } = useT()
  return (
    <Screen>
      <DetailHeader
        title={t('notif.settings.title')}
        subtitle={t('notif.settings.pick')}
        onBack={useGoBack()}
      />
      <SectionNote variant="label" style={{ marginBottom: space.md }}>
        {t(facts.IS_WEB ? 'web.noNotices' : 'notif.settings.sub')}
      </SectionNote>
      <RefusedNote />
      <RowsCard>
        {NOTIF_CATEGORIES.map(category => (
          <CategoryRow key={category} category={category} />
        ))}
      </RowsCard>
    </Screen>
  )
}

/** A phone that lets no notices through shows none, whatever is chosen here. */
function RefusedNote() {
  const { t } = useT()
  const [isAllowed, setAllowed] = useState<boolean>()
  useOnArrival(() => void CHECKS.notifications.look().then(setAllowed))
  if (isAllowed !== false || facts.IS_WEB) return null
  return (
    <View style={{ marginBottom: space.md }}>
      <NotePill
        atStart
        icon="notifications-outline"
        text={t('alarm.setup.notifications.hint')}
        onPress={() => void CHECKS.notifications.fix().then(setAllowed)}
      />
    </View>
  )
}

function CategoryRow({ category }: { category: NotifCategory }) {
  const { c } = useTheme()
  const { t } = useT()
  const { busy, run } = useBusy()
  const isOn = useSettings(({ notifPrefs }) => notifPrefs[category] !== false)
  const label = t(`notif.pref.${category}`)
  const hint = t(`notif.pref.${category}.hint`)
  return (
    <Ruled>
      <Row
        trailing={
          <Toggle
            aria-label={label}
            hint={hint}
            value={isOn}
            disabled={busy}
            onValueChange={on => run(() => chooseNotices(category, on))}
          />
        }
      >
        {/* The switch says both. */}
        <AppText variant="label" weight="bold" importantForAccessibility="no">
          {label}
        </AppText>
        <AppText variant="caption" color={c.textDim} importantForAccessibility="no">
          {hint}
        </AppText>
      </Row>
    </Ruled>
  )
}
