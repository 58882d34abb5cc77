import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { scanKeypads } from '@/ble/keypads/keypad-link'
import { FoundDevice } from '@/components/nearby/found-device'
import { NearbyCard } from '@/components/nearby/nearby-card'
import type { NearbyScan } from '@/components/nearby/search'
import { useNearby } from '@/components/nearby/use-nearby'
import { SectionNote } from '@/components/rows/section'
import { keypadsAPI } from '@/core/api/keypads'
import { ltrIsolate } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { Module } from '@/model/records/module'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'

interface FindKeypadProps {
  hub: Module
  onPick(keypadId: string): void
}

const scan: NearbyScan<{ id: string }> = (onFound, onError) => scanKeypads(id => onFound({ id }), onError)

/** The keypads nearby, but for those that the hub knows already. */
export function FindKeypad({ hub, onPick }: FindKeypadProps) {
  const { c } = useTheme()
  const { t } = useT()
  const search = useNearby(scan)
  const trusted = useTrustedIds(hub.deviceId)
  return (
    <View style={{ gap: space.lg }}>
      <SectionNote variant="body">{t('keypad.add.intro')}</SectionNote>
      <NearbyCard search={search} kind="keypad">
        {search.found
          .filter(({ id }) => !trusted.includes(id))
          .map(({ id }) => (
            <FoundDevice
              key={id}
              icon={<Icon name="keypad-outline" size={22} color={c.accent} />}
              title={t('keypad.generic')}
              caption={ltrIsolate(id)}
              action={t('keypad.add.pick')}
              onPress={() => onPick(id)}
            />
          ))}
      </NearbyCard>
    </View>
  )
}

function useTrustedIds(deviceId: number): string[] {
  const [ids, setIds] = useState<string[]>([])
  useEffect(() => {
    keypadsAPI.list(deviceId).then(
      keypads =>
        setIds(keypads.filter(({ trusted }) => trusted).map(({ keypad_id }) => keypad_id.toUpperCase())),
      () => {},
    )
  }, [deviceId])
  return ids
}
