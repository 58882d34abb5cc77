import { TOUCH_LASTS_MS } from '@/ble/warm/warm-up'
import type { HoldHandlers } from '@/components/device/tile/tile-props'
import { tr } from '@/i18n/lookup'
import { stopwatch } from '@/lib/deadline'
import { currentPosition } from '@/model/door-state/door-observation'
import type { DoorPosition } from '@/model/door-state/door-position'
import { isToggleDoor, tileButtons, toggleCaptionKey } from '@/model/doors/door-buttons'
import { doorChannel, hasHold } from '@/model/doors/door-channel'
import { buttonCommand, holdCommand } from '@/model/doors/door-commands'
import { closingAction, holdKind } from '@/model/doors/gate-hold'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import { MAIN_RELAY_ACTION } from '@/protocol/commands'
import { useSettings } from '@/settings/settings-store'
import type { UnlockOutcome } from '@/store/device/base/unlock-types'
import { useStore } from '@/store/device-store'
import { doorNow, livePosition } from '@/store/door-now'
import { isMeant } from './home-signals'
import { warmAtTouch } from './near-link'

/** What the touch has decided, for the end of the hold: in between the door may move and the tile be drawn anew. */
const decided = new Map<string, Decision & { age(): number }>()

interface Decision {
  kind: 'open' | 'close'
  /** Where the person saw the door. */
  position: DoorPosition
}

/** What a hold would do now. */
function likelyKind(module: Module, endpoint: Endpoint): 'open' | 'close' {
  const now = Date.now()
  return endpoint.kind === 'car' ? 'open' : holdKind(module, endpoint, doorNow(module, now), now)
}

/** The command that a hold on a hub would most likely send. */
export function likelyCommand(module: Module): Uint8Array | undefined {
  const { endpoints } = module
  const endpoint =
    endpoints.find(({ kind }) => kind === 'parking' || kind === 'car') ??
    endpoints.find(endpoint => doorChannel(endpoint) === 'relay')
  return endpoint && holdCommand(module, endpoint, likelyKind(module, endpoint))
}

function decide(module: Module, endpoint: Endpoint): Decision {
  const now = Date.now()
  return {
    kind: likelyKind(module, endpoint),
    position: currentPosition(endpoint, doorNow(module, now), now),
  }
}

/** Whoever can't hold has no touch-down: then it is decided now. */
function decision(module: Module, endpoint: Endpoint): Decision {
  const touched = decided.get(endpoint.id)
  decided.delete(endpoint.id)
  return touched && touched.age() < TOUCH_LASTS_MS ? touched : decide(module, endpoint)
}

/**
 * Asked right before a gate's one button is pressed. Where somebody else has moved the gate since the touch, the press
 * would undo what the person wants.
 */
function isStillWanted(module: Module, gate: Endpoint, { position }: Decision): boolean {
  const now = livePosition(module, gate, Date.now())
  if (!isToggleDoor(gate) || position === 'unknown' || now === 'unknown' || now === position) return true
  useStore.getState().showToast(tr(`toast.already.${now}`, { name: gate.label }))
  return false
}

/** What to call the press of a gate's one button, unless it surely opens: without a sensor nobody knows. */
const pressLabel = (gate: Endpoint, { position }: Decision) =>
  isToggleDoor(gate) && closingAction(gate) === undefined && position !== 'closed'
    ? tr(toggleCaptionKey(gate, position === 'open' || undefined))
    : undefined

export function holdActions(endpoint: Endpoint, module: Module): HoldHandlers {
  const { toggleLock, endpointAction, pressDoorButton } = useStore.getState()
  const warm = (cmd?: Uint8Array) => warmAtTouch(module, cmd)
  async function hold(command: () => Promise<UnlockOutcome>, isStop?: boolean) {
    // A car is opened only from beside it, and something may stand in the way of a gate that is stopped.
    if (endpoint.kind !== 'car' && !isStop && !(await isMeant(module, endpoint.id))) return
    // Whoever has opened a door by a hold needs no more words for it.
    if ((await command()) === 'accepted') useSettings.getState().setHoldLearned()
  }
  return {
    onHoldStart() {
      const touched = decide(module, endpoint)
      decided.set(endpoint.id, { ...touched, age: stopwatch() })
      warm(holdCommand(module, endpoint, touched.kind))
    },
    onOpen() {
      if (!hasHold(endpoint)) return
      if (endpoint.kind !== 'car' && endpoint.action === MAIN_RELAY_ACTION) {
        const endpointId = endpoint.endpointId > 0 ? endpoint.endpointId : undefined
        void hold(() => toggleLock(module.id, endpointId, endpoint.id))
        return
      }
      const wish = decision(module, endpoint)
      const authorize = () => isStillWanted(module, endpoint, wish)
      void hold(() =>
        endpointAction(module.id, endpoint, wish.kind, { authorize, button: pressLabel(endpoint, wish) }),
      )
    },
    ...(endpoint.kind === 'car' && {
      onLockHoldStart: () => warm(holdCommand(module, endpoint, 'close')),
      onLock: () => void hold(() => endpointAction(module.id, endpoint, 'close')),
    }),
    ...(tileButtons(endpoint).length > 0 && {
      onButtonHoldStart: button =>
        warm(module.myCanGarage ? buttonCommand(module, endpoint, button) : undefined),
      onButton(button) {
        const isStop = tileButtons(endpoint).some(({ action, role }) => action === button && role === 'stop')
        void hold(() => pressDoorButton(module.id, endpoint, button), isStop)
      },
    }),
  }
}
