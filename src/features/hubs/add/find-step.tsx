import { FoundDevice } from '@/components/nearby/found-device'
import { type NearbyHub, scanHubs } from '@/components/nearby/hubs'
import { NearbyCard } from '@/components/nearby/nearby-card'
import { useNearby } from '@/components/nearby/use-nearby'
import { ltrIsolate } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { useStore } from '@/store/device-store'
import { LockGlyph } from '@/ui/glyphs'
import { StatusDot } from '@/ui/list'
import { useTheme } from '@/ui/theme'
import { useClaimableLookup } from './claimable-lookup'

/** The hubs nearby that nobody has yet. */
export function FindStep({ onPick }: { onPick(hub: NearbyHub): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const modules = useStore(state => state.modules)
  const search = useNearby(scanHubs, { onStart: () => lookup.reset() })
  const lookup = useClaimableLookup(
    search.found.map(({ id }) => id),
    new Set(modules.map(({ canonicalId }) => canonicalId.toUpperCase())),
  )
  return (
    <NearbyCard search={search} kind={lookup.hasForeign ? 'takenHub' : 'hub'} isChecking={lookup.pending}>
      {search.found
        .filter(({ id }) => lookup.visible.includes(id))
        .map(hub => (
          <FoundDevice
            key={hub.id}
            icon={<LockGlyph size={22} color={c.accent} />}
            title={ltrIsolate(`Zemi ${hub.id}`)}
            caption={<StatusDot color={c.ok} label={t('status.nearby')} />}
            action={t('addDevice.claim')}
            onPress={() => onPick(hub)}
          />
        ))}
    </NearbyCard>
  )
}
