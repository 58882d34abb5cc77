import { PageRow } from '@/components/rows/page-row'
import { RowsCard, Section } from '@/components/rows/section'
import { isTester, useAuthUser } from '@/core/session/auth-store'
import { evaluatePolicy } from '@/core/update-policy/policy'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { useSettings } from '@/settings/settings-store'
import { Badge } from '@/ui/badges'

/** The pages about the account and the app. */
export function AccountSection() {
  const { t, lang } = useT()
  const user = useAuthUser()
  const policy = useSettings(settings => settings.lastPolicy)
  const hasUpdate = evaluatePolicy(policy).available
  return (
    <Section title={t('profile.account')}>
      <RowsCard>
        <PageRow page="/(app)/devices?mode=manage" icon="lock-closed-outline" title={t('myDevices.title')} />
        <PageRow
          page="/(app)/notif-settings"
          icon="notifications-outline"
          title={t('notif.settings.title')}
        />
        <PageRow page="/privacy" icon="shield-checkmark-outline" title={t('privacy.title')} />
        <PageRow page="/terms" icon="document-text-outline" title={t('terms.title')} />
        <PageRow
          page="/(app)/change-password"
          icon="key-outline"
          title={t(user?.has_password === false ? 'profile.setPassword' : 'profile.password')}
        />
        <PageRow
          page="/(app)/app-update"
          icon="refresh-outline"
          title={t('update.check')}
          trailing={hasUpdate ? <Badge label={inDigits(1, lang)} /> : undefined}
        />
        {isTester(user) && (
          <PageRow page="/(app)/bench" icon="hardware-chip-outline" title={t('bench.title')} />
        )}
      </RowsCard>
    </Section>
  )
}
