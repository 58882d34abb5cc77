/*
 * Runs the live search for hubs and lets its status be replaced by hand to see the card's other
 * outcomes. The chosen state is turned into a status, which is laid over the search result before
 * the card gets it; found devices are listed only in the live state.
 */
import { useState } from 'react'
import { FoundDevice } from '@/components/nearby/found-device'
import { scanHubs } from '@/components/nearby/hubs'
import { NearbyCard } from '@/components/nearby/nearby-card'
import { useNearby } from '@/components/nearby/use-nearby'
import { useT } from '@/i18n/i18n'
import { LockGlyph } from '@/ui/glass'
import { space, useTheme } from '@/ui/theme'
import { Screen, Segmented, StatusDot } from '@/ui/ui'

const STATES = ['now', 'none', 'off', 'denied', 'failed'] as const

/** The search for devices nearby: as it goes now, and what else it may come to. */
export default function NearbyDevices() {
  const { c } = useTheme()
  const { t } = useT()
  // Called whatever state is chosen, as a hook must be, so the way back to 'now' shows the current
  // result.
  const search = useNearby(scanHubs)
  const [state, setState] = useState<(typeof STATES)[number]>('now')
  // 'none' becomes 'done' with no devices listed; 'off', 'denied' and 'failed' pass through
  // unchanged.
  const status = state === 'now' ? search.status : state === 'none' ? 'done' : state
  return (
    <Screen contentStyle={{ gap: space.xl }}>
      <Segmented options={STATES.map(value => ({ value, label: value }))} value={state} onChange={setState} />
      <NearbyCard search={{ ...search, status }} kind="hub">
        {state === 'now' &&
          search.found.map(({ id }) => (
            <FoundDevice
              key={id}
              icon={<LockGlyph size={22} color={c.accent} />}
              title={`Zemi ${id}`}
              caption={<StatusDot color={c.ok} label={t('status.nearby')} />}
              action={t('addDevice.claim')}
              onPress={() => {}}
            />
          ))}
      </NearbyCard>
    </Screen>
  )
}
