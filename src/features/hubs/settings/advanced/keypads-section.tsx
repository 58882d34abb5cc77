import { useState } from 'react'
import { ActivityIndicator } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { PageRow } from '@/components/rows/page-row'
import { RowsCard, Section } from '@/components/rows/section'
import { type KeypadRecord, keypadsAPI } from '@/core/api/keypads'
import { useT } from '@/i18n/lookup'
import { newestOf } from '@/lib/newest'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import { useOnArrival } from '@/navigation/arrival'
import { useTheme } from '@/ui/theme'

/** The keypads beside the hub's main door. */
export function KeypadsSection({ module, door }: { module: Module; door: Endpoint }) {
  const { c } = useTheme()
  const { t } = useT()
  const { id, deviceId } = module
  const { keypads, hasFailed, load } = useKeypads(deviceId)
  const name = t('keypad.generic')
  return (
    <Section title={name}>
      {keypads ? (
        <RowsCard>
          {keypads.map(keypad => (
            <PageRow
              key={keypad.id}
              page={`/(app)/keypad?id=${id}&keypad=${keypad.id}`}
              icon="keypad-outline"
              title={`${name} · ${keypad.label || keypad.keypad_id}`}
              value={door.label}
            />
          ))}
          {keypads.length === 0 && (
            <PageRow
              page={`/(app)/add-keypad?id=${id}`}
              icon="add-circle-outline"
              title={t('keypad.add.row')}
            />
          )}
        </RowsCard>
      ) : hasFailed ? (
        <LoadFailed error={t('keypad.loadFailed')} onRetry={load} />
      ) : (
        <ActivityIndicator color={c.accent} />
      )}
    </Section>
  )
}

/** Asked again each time that somebody comes back: from the page that adds one, perhaps. */
function useKeypads(deviceId: number) {
  const [keypads, setKeypads] = useState<KeypadRecord[]>()
  const [hasFailed, setFailed] = useState(false)
  const [begin] = useState(newestOf)
  function load() {
    const isNewest = begin()
    setFailed(false)
    keypadsAPI.list(deviceId).then(
      list => isNewest() && setKeypads(list),
      () => isNewest() && setFailed(true),
    )
  }
  useOnArrival(load)
  return { keypads, hasFailed, load }
}
