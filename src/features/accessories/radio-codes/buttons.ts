import { useEffect, useState } from 'react'
import { devicesAPI } from '@/core/api/devices'
import type { RadioCode } from '@/core/api/hubs'
import { newestOf } from '@/lib/newest'
import type { TransmitterButtonRow } from '@/model/doors/radio-form'
import { hubKey, type Module } from '@/model/records/module'
import type { RemoteAction } from '@/protocol/commands'
import { parseInfoRadioButtons } from '@/protocol/info-text'
import { useStore } from '@/store/device-store'
import type { RadioEdit } from './transmitter-card'

type SavedCodes = Partial<Record<number, RadioCode>>

/** What the server keeps for the next phone. */
export function useSavedCodes({ deviceId }: Module, token: string | undefined) {
  const [saved, setSaved] = useState<SavedCodes>({})
  const [begin] = useState(newestOf)
  useEffect(() => {
    if (!token) return
    const isNewest = begin()
    devicesAPI.radioCodes(deviceId).then(
      ({ data: { codes = [] } }) =>
        isNewest() && setSaved(Object.fromEntries(codes.map(code => [code.button, code]))),
      () => {},
    )
  }, [deviceId, token, begin])

  function noteSaved(button: RemoteAction, edit?: RadioEdit) {
    // An answer that is on its way may lack the change.
    begin()
    setSaved(({ [button]: _before, ...others }) =>
      edit ? { ...others, [button]: { button, ...edit, updated_at: new Date().toISOString() } } : others,
    )
  }
  return { saved, noteSaved }
}

/** Which buttons send a code: what the hub said last, and what this page has changed since. */
export function useButtonStates(module: Module) {
  const hub = hubKey(module)
  const told = useStore(({ deviceInfoRaw }) => deviceInfoRaw[hub])
  const [changed, setChanged] = useState<{ since?: string; on: Partial<Record<number, boolean>> }>({ on: {} })
  const mask = told === undefined ? undefined : parseInfoRadioButtons(told)
  const own = changed.since === told ? changed.on : {}
  return {
    sends: {
      isTold: told !== undefined,
      mask: mask ?? 0,
      /** Undefined until the hub has told. */
      of: (button: RemoteAction) =>
        own[button] ?? (mask === undefined ? undefined : (mask & (1 << (button - 1))) !== 0),
    },
    noteSends(button: RemoteAction, on: boolean) {
      const since = useStore.getState().deviceInfoRaw[hub]
      setChanged(before => ({ since, on: { ...(before.since === since && before.on), [button]: on } }))
    },
  }
}

/** A card that was shown stays until the page closes: it may have something to say. The first one begins open. */
export function useCards(rows: TransmitterButtonRow[]) {
  const [shown, setShown] = useState<RemoteAction[]>([])
  const [opened, setOpened] = useState<RemoteAction | null>()
  const fresh = rows.map(({ action }) => action).filter(action => !shown.includes(action))
  if (fresh.length > 0) setShown([...shown, ...fresh])
  const gone = shown.filter(action => !rows.some(row => row.action === action))
  const cards = [...rows, ...gone.map(action => ({ action, door: undefined }))]
  const open = opened === undefined ? shown[0] : opened
  return {
    cards: cards.sort((a, b) => a.action - b.action),
    open,
    toggle: (action: RemoteAction) => setOpened(open === action ? null : action),
  }
}
