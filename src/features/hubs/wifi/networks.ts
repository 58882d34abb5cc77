import { locationSwitchOn } from '@/ble/radio/permissions'
import { flavor } from '@/i18n/app-variant'
import { isRecord } from '@/lib/is-record'
import { singleFlight } from '@/lib/single-flight'
import { facts, nativeModule, permissions } from '@/platform'

/** A network as the phone hears it: one for each name, however many access points share it. */
export interface ScannedNetwork {
  /** As it is broadcast. */
  ssid: string
  /** In dBm. */
  rssi?: number
  /** Absent when the phone hasn't heard it. */
  secure?: boolean
  /** Whether one of them sends on 2.4 GHz: hubs join no other. */
  band24: boolean
  /** The phone itself is in it. */
  phone?: boolean
}

const scanner = nativeModule('WifiScan')

/** Whether the phone can list networks. Else the name is typed, as in an app that may not ask for the location. */
export const canListNetworks = () => scanner !== null && flavor().askLocation

/** Android 13 has a permission of its own for this. */
const NEARBY_WIFI_LEVEL = 33

const ensurePermission = singleFlight(async () => {
  const asked = [
    'fine-location',
    ...(facts.apiLevel >= NEARBY_WIFI_LEVEL ? ['nearby-wifi' as const] : []),
  ] as const
  const answers = await permissions.request([...asked]).catch(() => [])
  return answers.length > 0 && answers.every(answer => answer === 'granted')
})

/** Whether the phone may list networks now. With `mayAsk` the person is asked to switch location on. */
export async function ensureWifiLocation(mayAsk = true): Promise<'ready' | 'off' | 'denied'> {
  if (!canListNetworks()) return 'ready'
  if (!(await ensurePermission())) return 'denied'
  return (await locationSwitchOn(mayAsk)) ? 'ready' : 'off'
}

/** The network that the phone is in. */
export async function getCurrentSsid(): Promise<string | undefined> {
  try {
    const name = await scanner?.currentSsid?.()
    return typeof name === 'string' && name ? name : undefined
  } catch {
    return undefined
  }
}

export async function scanWifi(): Promise<ScannedNetwork[]> {
  try {
    const networks = await scanner?.scanNetworks?.()
    return Array.isArray(networks) ? networks.filter(isNetwork) : []
  } catch {
    return []
  }
}

const isNetwork = (network: unknown): network is ScannedNetwork =>
  isRecord(network) && typeof network.ssid === 'string' && network.ssid !== ''

/** The phone's own network first, then those that a hub can join. */
export function visibleNetworks(
  phoneNetwork: string | undefined,
  scanned: ScannedNetwork[],
): ScannedNetwork[] {
  const others = scanned.filter(({ ssid, band24 }) => band24 === true && ssid !== phoneNetwork)
  if (phoneNetwork === undefined) return others
  const own = scanned.find(({ ssid }) => ssid === phoneNetwork)
  return [{ band24: true, ...own, ssid: phoneNetwork, phone: true }, ...others]
}
