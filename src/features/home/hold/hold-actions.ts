import type { HoldHandlers } from '@/components/device/tile/tile-props'
import { tileButtons } from '@/model/doors/door-buttons'
import { doorChannel, hasHold } from '@/model/doors/door-channel'
import { buttonCommand, holdCommand } from '@/model/doors/door-commands'
import { holdKind } from '@/model/doors/gate-hold'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import { MAIN_RELAY_ACTION } from '@/protocol/lock-protocol'
import { useStore } from '@/store/device-store'
import { doorNow } from '@/store/door-now'
import { warmAtTouch } from './near-link'

/** A decision older than this was for a touch that ended without a hold. */
const HOLD_LASTS_MS = 2000

/** What the touch has decided, for the end of the hold: in between the door may move and the tile be drawn anew. */
const decided = new Map<string, { kind: 'open' | 'close'; at: number }>()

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

function decide(module: Module, endpoint: Endpoint): 'open' | 'close' {
  const kind = likelyKind(module, endpoint)
  decided.set(endpoint.id, { kind, at: performance.now() })
  return kind
}

/** Who can't hold has no touch-down: then it is decided now. */
function decision(module: Module, endpoint: Endpoint): 'open' | 'close' {
  const touched = decided.get(endpoint.id)
  decided.delete(endpoint.id)
  const isOfThisHold = touched && performance.now() - touched.at < HOLD_LASTS_MS
  return isOfThisHold ? touched.kind : likelyKind(module, endpoint)
}

export function holdActions(endpoint: Endpoint, module: Module): HoldHandlers {
  const { toggleLock, endpointAction, pressDoorButton } = useStore.getState()
  const warm = (cmd?: Uint8Array) => warmAtTouch(module, cmd)
  return {
    onHoldStart: () => warm(holdCommand(module, endpoint, decide(module, endpoint))),
    onOpen() {
      if (!hasHold(endpoint)) return
      if (endpoint.kind !== 'car' && endpoint.action === MAIN_RELAY_ACTION)
        void toggleLock(module.id, endpoint.endpointId > 0 ? endpoint.endpointId : undefined, endpoint.id)
      else void endpointAction(module.id, endpoint, decision(module, endpoint))
    },
    ...(endpoint.kind === 'car' && {
      onLockHoldStart: () => warm(holdCommand(module, endpoint, 'close')),
      onLock: () => void endpointAction(module.id, endpoint, 'close'),
    }),
    ...(tileButtons(endpoint).length > 0 && {
      onButtonHoldStart: button =>
        warm(module.myCanGarage ? buttonCommand(module, endpoint, button) : undefined),
      onButton: button => void pressDoorButton(module.id, endpoint, button),
    }),
  }
}
