import { readInfo } from '@/ble/warm/warm-up'
import { useAppUnlocked } from '@/core/session/app-lock'
import { deadlineIn } from '@/lib/deadline'
import { waitWithin } from '@/lib/wait-within'
import { hasDoorContact } from '@/model/door-state/door-position'
import { isToggleDoor } from '@/model/doors/door-buttons'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import { appState } from '@/platform'
import type { DoorReading } from '@/protocol/door-value'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { livePosition } from '@/store/door-now'
import { isAlarmed, mayBeOpen, needNoOpening } from './needs-opening'

/** An older arrival says nothing of where the phone is now. */
export const ARRIVAL_LASTS_MS = 30_000
/** Nobody who stands before a gate waits longer for the server's news. */
const NEWS_WAIT_MS = 5000

/**
 * What became of an arrival. "over": the door is open, or should stay shut. "later": it is still to open. "failed": the
 * same, and its person has been told.
 */
export type ArrivalEnd = 'over' | 'later' | 'failed'

/**
 * Opens a door for somebody who has come to it. Over Bluetooth only: a radio name proves nothing, and the server would
 * open from afar for any device that sends it.
 */
export async function openOnArrival(
  module: Module,
  door: Endpoint,
  hasFailedBefore: boolean,
): Promise<ArrivalEnd> {
  const isLate = deadlineIn(ARRIVAL_LASTS_MS)
  if (await staysAlarmed(module, door)) return 'over'
  // A command to a hub that stays out of reach would keep the door from whoever holds it meanwhile. A read gives way.
  if (hasFailedBefore && (await readInfo(module.canonicalId, { insists: true })) === undefined) return 'later'
  await hearWhoOpenedIt(module, door)
  // The phone may have slept meanwhile, and hear the hub from down the street by now.
  if (isLate()) return 'later'

  let reading: DoorReading | undefined
  let staysShut = false
  // Asked right before the write, seconds after the arrival: a widget or a hold may have opened the door meanwhile.
  const authorize = () => {
    staysShut ||=
      needNoOpening(module, [door], Date.now()) ||
      isAlarmed(module, door) ||
      (reading !== undefined && mayBeOpen(module, reading))
    return !staysShut && isWanted()
  }
  const unasked = hasFailedBefore ? 'again' : 'first'
  const { endpointAction, _bleUnlock } = useStore.getState()
  const outcome = await (door.kind === 'parking'
    ? endpointAction(module.id, door, 'open', {
        isNear: true,
        authorize,
        unasked,
        // A gate that its own remote has just opened would close on the car.
        onDoor: isToggleDoor(door) && hasDoorContact(door) ? told => (reading = told) : undefined,
      })
    : _bleUnlock(module.id, { authorize, unasked }))
  if (outcome === 'accepted') closeFailure(module)
  if (outcome === 'not-sent') return 'failed'
  // The phone went into a pocket on the way. Its owner still stands before a closed door.
  return outcome === 'cancelled' && !staysShut ? 'later' : 'over'
}

/** Asks somebody who has come to a hub with two doors which one to open. */
export const askOnArrival = ({ id }: Module) =>
  new Promise<ArrivalEnd>(resolve => {
    const { clearUnlockResult, setNearPrompt } = useStore.getState()
    // Perhaps somebody still reads that another door hasn't opened by itself. Anything else keeps the question away.
    clearUnlockResult()
    setNearPrompt({
      moduleId: id,
      onResult: outcome => resolve(outcome === 'not-sent' ? 'later' : 'over'),
    })
  })

/** Whoever comes home may have looked at the app last while the alarm was on. */
async function staysAlarmed(module: Module, door: Endpoint): Promise<boolean> {
  if (isAlarmed(module, door)) await waitWithin(useStore.getState().pollDoors(), NEWS_WAIT_MS)
  return isAlarmed(module, door)
}

/** Only the server knows that somebody else has opened a gate without a sensor while this app was on the screen. */
async function hearWhoOpenedIt(module: Module, door: Endpoint) {
  if (isToggleDoor(door) && livePosition(module, door, Date.now()) !== 'closed')
    await waitWithin(useStore.getState().fetchAll(), NEWS_WAIT_MS)
}

/** Whether a door may still open by itself: somebody looks at the app, wants that, and sets nothing up. */
const isWanted = () =>
  appState.current() === 'active' &&
  useAppUnlocked.getState().unlocked &&
  useSettings.getState().bleMode === 'auto' &&
  !useStore.getState().calibrating

/** Whoever reads that the door hasn't opened by itself needn't any more. */
export function closeFailure({ id }: Module) {
  const { unlockResult, clearUnlockResult } = useStore.getState()
  if (unlockResult?.unaskedAt === id) clearUnlockResult()
}
