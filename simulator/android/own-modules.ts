/** The app's own native modules. */
import { generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import type { Answers } from './engine.ts'

/** Pairs of P-256 keys that never leave the phone. */
export type Keys = Map<string, { publicKey: KeyObject; privateKey: KeyObject }>

const secureKeys = (keys: Keys): Answers => ({
  hasKey: (name: string) => keys.has(name),
  generateKey: async (name: string) =>
    void keys.set(name, generateKeyPairSync('ec', { namedCurve: 'P-256' })),
  getPublicKey: async (name: string) =>
    keys.get(name)!.publicKey.export({ format: 'der', type: 'spki' }).subarray(-65).toString('base64'),
  sign: async (name: string, data: string) =>
    sign('sha256', Buffer.from(data, 'base64'), keys.get(name)!.privateKey).toString('base64'),
})

/** As on a phone without widgets and tags. */
const nativeUnlock: Answers = {
  setCredentialKey: () => true,
  clearAccountState: () => null,
  setUnlockLease: () => null,
  setPrimaryTarget: () => null,
  clearPrimaryTarget: () => null,
  setDoors: () => null,
  setWidgetState: () => null,
  placedWidgetCount: () => 0,
  drainPendingUnlocks: () => [],
  ackPendingUnlocks: () => null,
}

const closeScan: Answers = {
  start: () => null,
  stop: () => null,
  isBatteryOptimized: () => false,
}

const wifiScan: Answers = {
  currentSsid: async () => 'Yas-Home',
  scanNetworks: async () => [{ ssid: 'Yas-Home', rssi: -52, secure: true, band24: true }],
}

export const ownModules = (keys: Keys): Record<string, Answers> => ({
  SecureKeys: secureKeys(keys),
  NativeUnlock: nativeUnlock,
  CloseScan: closeScan,
  WifiScan: wifiScan,
})
