import { useEffect, useState } from 'react'
import { evaluatePolicy, shouldPromptOptionalUpdate } from '@/core/update-policy/policy'
import { openUpdateUrl } from '@/core/update-policy/store-link'
import { useT } from '@/i18n/lookup'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { useTheme } from '@/ui/theme'
import { Suggestion } from './suggestion'

/** Long enough for Home to be there first. */
const SETTLE_MS = 800

/** Offers a newer app that nobody has to take, once a day. */
export function OptionalUpdateModal({ onVisible }: { onVisible?(visible: boolean): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const policy = useSettings(settings => settings.lastPolicy)
  const policyAt = useSettings(settings => settings.lastPolicyAt)
  const { available, forced, url, notes } = evaluatePolicy(policy)
  const isOffered = available && !forced
  const [visible, setVisible] = useState(false)
  useEffect(() => onVisible?.(visible), [visible, onVisible])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a newer word of the server is a new occasion
  useEffect(() => {
    if (!isOffered) return
    const timer = setTimeout(() => {
      const { updatePromptShownAt, setUpdatePromptShownAt } = useSettings.getState()
      const now = Date.now()
      if (!shouldPromptOptionalUpdate(updatePromptShownAt, now)) return
      setUpdatePromptShownAt(now)
      setVisible(true)
    }, SETTLE_MS)
    return () => clearTimeout(timer)
  }, [isOffered, policyAt])

  const close = () => setVisible(false)
  const update = () => {
    close()
    openUpdateUrl(url).catch(() => useStore.getState().showToast(t('common.error.generic')))
  }
  return (
    <Suggestion
      visible={visible}
      title={t('update.promptTitle')}
      body={t('update.promptBody')}
      action={t('update.open')}
      onAccept={update}
      onLater={close}
    >
      {notes !== '' && (
        <AppText variant="caption" color={c.textDim}>
          {notes}
        </AppText>
      )}
    </Suggestion>
  )
}
