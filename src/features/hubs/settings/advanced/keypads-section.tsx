import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { PageRow } from '@/components/rows/page-row'
import { RowsCard, Section } from '@/components/rows/section'
import { type KeypadRecord, keypadsAPI } from '@/core/api/api-client'
import { useT } from '@/i18n/i18n'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'

/** The keypads beside the hub's main door. */
export function KeypadsSection({ module, door }: { module: Module; door: Endpoint }) {
  const { t } = useT()
  const { id, deviceId } = module
  const keypads = useKeypads(deviceId)
  // "Add" would be wrong beside a keypad that is only not known yet.
  if (!keypads) return null
  const name = t('keypad.generic')
  return (
    <Section title={name}>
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
    </Section>
  )
}

/** Asked again each time that somebody comes back: from the page that adds one, perhaps. */
function useKeypads(deviceId: number): KeypadRecord[] | undefined {
  const isFocused = useIsFocused()
  const [keypads, setKeypads] = useState<KeypadRecord[]>()
  useEffect(() => {
    if (!isFocused) return
    let isWanted = true
    keypadsAPI.list(deviceId).then(
      list => isWanted && setKeypads(list),
      () => {},
    )
    return () => {
      isWanted = false
    }
  }, [deviceId, isFocused])
  return keypads
}
