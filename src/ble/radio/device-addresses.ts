import { safely } from '@/lib/safely'
import { storage } from '@/platform'

const KEY = 'ble_device_ids'

/** Hub id in lower case → the address under which the phone last saw the hub. */
let addresses: Promise<Map<string, string>> | undefined
let onRemembered: (() => void) | null = null

const load = () => {
  addresses ??= read()
  return addresses
}

async function read() {
  try {
    const stored: unknown = JSON.parse((await storage.getItem(KEY)) ?? '{}')
    const entries = Object.entries(stored ?? {})
    return new Map(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'))
  } catch {
    return new Map<string, string>()
  }
}

const save = (map: Map<string, string>) =>
  storage.setItem(KEY, JSON.stringify(Object.fromEntries(map))).catch(() => {})

/** The one callback that runs when a hub's address is new or has changed. */
export function setDeviceRememberedListener(listener: (() => void) | null): void {
  onRemembered = listener
}

export function rememberDeviceId(hubId: string, nativeId: string): void {
  void load().then(map => {
    const key = hubId.toLowerCase()
    if (map.get(key) === nativeId) return
    map.set(key, nativeId)
    void save(map)
    if (onRemembered) safely(onRemembered)
  })
}

export async function rememberedDeviceId(hubId: string): Promise<string | undefined> {
  return (await load()).get(hubId.toLowerCase())
}

export function forgetDeviceId(hubId: string): void {
  void load().then(map => {
    if (map.delete(hubId.toLowerCase())) void save(map)
  })
}
