import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import type { DoorObservation, ServerDoor } from '@/model/door-state/door-observation'
import { type HubKey, hubKey } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { doorNow } from '@/store/door-now'
import { DEV_LOGS, devLog } from './dev-log'

/** The server's times jitter; smaller steps are no news. */
const MOVE_MS = 5000
const TIMES = ['changedAt', 'heartbeatAt', 'seenAt'] as const

interface Logged {
  reading?: DoorObservation
  server?: ServerDoor
}

/** Writes a line for each door whose readings change, while a developer looks at them. */
export function useDoorUiLog(): void {
  const isFocused = useIsFocused()
  useEffect(() => (DEV_LOGS && isFocused ? logDoors() : undefined), [isFocused])
}

function logDoors() {
  const logged = new Map<HubKey, Logged>()
  function pass() {
    const state = useStore.getState()
    const now = Date.now()
    for (const module of state.modules) {
      const hub = hubKey(module)
      const reading = state.deviceDoor[hub]
      const server = state.serverDoor[hub]
      const last = logged.get(hub) ?? {}
      const hasMoved = serverMoved(last.server, server)
      if (reading === last.reading && !hasMoved) continue
      logged.set(hub, { reading, server: hasMoved ? server : last.server })
      const card = doorNow(module, now, state)
      const age = (at?: number) => (at === undefined ? '-' : `${Math.round((now - at) / 1000)}s`)
      devLog(
        '[door-ui]',
        hub,
        `from=${reading === last.reading ? 'server' : 'ble'}`,
        `ble=${reading ? `open:${reading.open} live:${!!reading.live} pending:${!!reading.pending} age:${age(reading.observedAt)}` : '-'}`,
        `server=${server ? `open:${server.open} src:${server.source} online:${server.lockOnline} hb:${age(server.heartbeatAt)}` : '-'}`,
        `card=${cardSource(reading, card)} open:${card?.open ?? null} silent:${!!card?.silent}`,
      )
    }
  }
  pass()
  return useStore.subscribe(pass)
}

function serverMoved(before: ServerDoor | undefined, after: ServerDoor | undefined): boolean {
  if (!before || !after) return before !== after
  if (before.open !== after.open || before.source !== after.source || before.lockOnline !== after.lockOnline)
    return true
  return TIMES.some(time => {
    const [was, is] = [before[time], after[time]]
    return was === undefined || is === undefined ? was !== is : Math.abs(is - was) >= MOVE_MS
  })
}

function cardSource(reading: DoorObservation | undefined, card: DoorObservation | undefined): string {
  if (!card) return 'none'
  if (card.lastKnown) return `server-last-known:${card.lastKnown}`
  if (reading?.observedAt !== card.observedAt || reading?.open !== card.open) return 'server'
  return card.live ? 'ble' : 'ble-last-known'
}
