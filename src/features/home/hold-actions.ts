import { ensureUnlockKey, exportPublicKeyRaw, signNonce } from '@/ble/ble-index'
import { keepWarm, warmForTap } from '@/ble/ble-link'
import { tileButtons } from '@/model/doors/door-buttons'
import { hasHold } from '@/model/doors/door-channel'
import { buttonCommand, holdCommand } from '@/model/doors/door-commands'
import { holdKind } from '@/model/doors/gate-hold'
import type { Endpoint } from '@/model/records/endpoint'
import { hubKey, type Module } from '@/model/records/module'
import { BLE_MULTI_CONN_MIN_FW, MAIN_RELAY_ACTION, type RemoteAction } from '@/protocol/lock-protocol'
import { moduleRssiThreshold } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { doorNow } from '@/store/door-now'

/** What the hold controls of one tile do. A touch prepares what the hold will send. */
export interface HoldActions {
  onHoldStart(): void
  onOpen(): void
  /** Cars only. */
  onLockHoldStart?(): void
  onLock?(): void
  /** Gates with several buttons only. */
  onButtonHoldStart?(button: RemoteAction): void
  onButton?(button: RemoteAction): void
}

const KEEP_WARM_MS = 180_000
/** A decision older than this was for a touch that ended without a hold. */
const HOLD_LASTS_MS = 2000

/** What the touch has decided, for the end of the hold: in between the door may move and the tile be drawn anew. */
const decided = new Map<string, { kind: 'open' | 'close'; at: number }>()

function decide(module: Module, endpoint: Endpoint): 'open' | 'close' {
  const now = Date.now()
  const kind = endpoint.kind === 'car' ? 'open' : holdKind(module, endpoint, doorNow(module, now), now)
  decided.set(endpoint.id, { kind, at: performance.now() })
  return kind
}

/** Who can't hold has no touch-down: then it is decided now. */
function decision(module: Module, endpoint: Endpoint): 'open' | 'close' {
  const touched = decided.get(endpoint.id)
  decided.delete(endpoint.id)
  const isOfThisHold = touched && performance.now() - touched.at < HOLD_LASTS_MS
  return isOfThisHold ? touched.kind : decide(module, endpoint)
}

export function holdActions(endpoint: Endpoint, module: Module): HoldActions {
  const { toggleLock, endpointAction, pressDoorButton } = useStore.getState()
  const warm = (cmd?: Uint8Array) => warmForTap(module.canonicalId, presignFor, rssiFeedFor(module), cmd)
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

/** Signs the hub's nonce and the command while the finger is still down. */
async function presignFor(message: Uint8Array) {
  const key = await ensureUnlockKey()
  const publicKeyRaw = await exportPublicKeyRaw(key)
  return { publicKeyRaw, sig: await signNonce(key, message) }
}

/** Keeps the link open for a while when its owner stays near. */
function rssiFeedFor({ id, canonicalId }: Module) {
  const end = performance.now() + KEEP_WARM_MS
  return (rssi: number) => {
    const { setBleRssi, deviceFw } = useStore.getState()
    setBleRssi(id, rssi)
    const firmware = deviceFw[hubKey({ canonicalId })] ?? 0
    const isNear = firmware >= BLE_MULTI_CONN_MIN_FW && rssi >= moduleRssiThreshold(id)
    if (isNear && performance.now() < end) keepWarm(canonicalId)
  }
}
