import { keepWarm } from '@/ble/warm/warm-link'
import { prewarm, warmForTap } from '@/ble/warm/warm-up'
import { makeSignCtx } from '@/core/keys/unlock-key'
import { hubKey, type Module } from '@/model/records/module'
import { BLE_MULTI_CONN_MIN_FW } from '@/protocol/firmware'
import { moduleRssiThreshold } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'

const KEEP_WARM_MS = 180_000

/** A finger is down on one of the hub's controls. */
export function warmAtTouch(module: Module, cmd?: Uint8Array): void {
  warmForTap(module.canonicalId, presignFor, rssiFeedFor(module), cmd)
}

/** Opens the link to a hub that is near before anybody touches it. Answers whether there is one. */
export const warmAhead = (
  module: Module,
  cmd: Uint8Array | undefined,
  onReleased: () => void,
): Promise<boolean> =>
  prewarm(module.canonicalId, { presign: presignFor, cmd, onRssi: rssiFeedFor(module), onReleased })

/** Signs the hub's nonce and the command while the finger is still down. */
async function presignFor(message: Uint8Array) {
  const { publicKeyRaw, sign } = await makeSignCtx()
  return { publicKeyRaw, sig: await sign(message) }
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
