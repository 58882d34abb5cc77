import { Image } from 'expo-image'
import { requiresNativeAppUpdate } from '@/core/update-policy/native-update'
import { androidUpdateUrl } from '@/core/update-policy/policy'
import { isBazaarUrl, openUpdateUrl } from '@/core/update-policy/store-link'
import { useT } from '@/i18n/lookup'
import { facts } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'

/** Lies over the whole app, without a way past it, while the installed version may no longer be used. */
export function RequiredAppUpdate() {
  const policy = useSettings(settings => settings.lastPolicy)
  const { c } = useTheme()
  const { t } = useT()
  if (!requiresNativeAppUpdate(facts.platform, facts.buildNumber, policy)) return null

  const url = androidUpdateUrl(policy)
  const fromStore = isBazaarUrl(url)
  return (
    <AppModal
      visible
      onRequestClose={stay}
      aria-label={t('update.requiredTitle')}
      style={{ gap: space.md }}
      actions={
        <Button
          fullWidth
          title={t(fromStore ? 'update.bazaar' : 'update.download')}
          icon={fromStore && <StoreIcon color={c.onAccent} />}
          // The page stays: there is nothing else to try.
          onPress={() => openUpdateUrl(url).catch(stay)}
        />
      }
    >
      <AppText variant="heading" weight="bold">
        {t('update.requiredTitle')}
      </AppText>
      <AppText color={c.textDim}>{t('update.requiredBody')}</AppText>
      {policy?.notes ? (
        <AppText variant="caption" color={c.textDim}>
          {policy.notes}
        </AppText>
      ) : null}
    </AppModal>
  )
}

const stay = () => {}

const StoreIcon = ({ color }: { color: string }) => (
  <Image
    source={require('../../../assets/icons/store.svg')}
    tintColor={color}
    transition={null}
    style={{ width: 24, height: 24 }}
  />
)
