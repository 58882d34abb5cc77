import { useState } from 'react'
import { Pressable } from 'react-native'
import { useT } from '@/i18n/lookup'
import { config, facts, updates } from '@/platform'
import { AppText } from '@/ui/app-text'
import { space, useTheme } from '@/ui/theme'

const UNKNOWN = '—'

/** A long press tells from what exactly this app was built, for whoever helps somebody over the phone. */
export function AppVersion() {
  const { c } = useTheme()
  const { t } = useT()
  const [hasDetails, setDetails] = useState(false)
  const { sourceRevision = 'unknown', sourceDirty } = config.release
  const build = t('update.otaId', {
    b: facts.buildNumber ?? UNKNOWN,
    id: updates.updateId ?? 'embedded',
    rtv: updates.runtimeVersion ?? '?',
  })
  return (
    <Pressable
      role="button"
      aria-expanded={hasDetails}
      onLongPress={() => setDetails(!hasDetails)}
      style={{ marginTop: space.xl, gap: space.xs }}
    >
      <AppText variant="caption" color={c.textDim} center>
        {`${t('brand')} · ${t('update.version', { v: facts.versionName ?? UNKNOWN })}`}
      </AppText>
      {hasDetails && (
        <AppText variant="caption" color={c.textDim} center>
          {`${build}\nSHA: ${sourceRevision}${sourceDirty ? ' (modified)' : ''}`}
        </AppText>
      )}
    </Pressable>
  )
}
