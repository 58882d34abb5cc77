import { isRecord } from '@/lib/is-record'
import { safely } from '@/lib/safely'
import { savedRecord } from '@/lib/saved-record'
import { type ByHub, hubKeyOf } from '@/model/records/module'
import { waitBriefly } from './with-timeout'

/** Where the phone last saw each hub. */
type Addresses = ByHub<string>

const stored = savedRecord<Addresses>('ble_device_ids', saved =>
  isRecord(saved)
    ? Object.fromEntries(
        Object.entries(saved).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
      )
    : undefined,
)
let addresses: Addresses = {}
let reading: Promise<void> | undefined
let onRemembered: (() => void) | null = null

/** A hub can be found by a scan too, so nobody waits long for a phone that doesn't hand its notes over. */
function load() {
  reading ??= waitBriefly(
    stored.read().then(saved => {
      addresses = { ...saved, ...addresses }
    }),
  )
  return reading
}

/** The one callback that runs when a hub's address is new or has changed. */
export function setDeviceRememberedListener(listener: (() => void) | null): void {
  onRemembered = listener
}

export function rememberDeviceId(hubId: string, nativeId: string): void {
  void load().then(() => {
    const key = hubKeyOf(hubId)
    if (addresses[key] === nativeId) return
    addresses[key] = nativeId
    stored.update(saved => ({ ...saved, [key]: nativeId })).catch(() => {})
    if (onRemembered) safely(onRemembered)
  })
}

export async function rememberedDeviceId(hubId: string): Promise<string | undefined> {
  await load()
  return addresses[hubKeyOf(hubId)]
}

/** Of all hubs. */
export async function rememberedDeviceIds(): Promise<Readonly<Addresses>> {
  await load()
  return addresses
}

export function forgetDeviceId(hubId: string): void {
  void load().then(() => {
    const key = hubKeyOf(hubId)
    delete addresses[key]
    stored
      .update(saved => {
        if (!saved || !(key in saved)) return saved
        const { [key]: _, ...others } = saved
        return others
      })
      .catch(() => {})
  })
}
