import * as Location from 'expo-location'
// biome-ignore lint/correctness/useReactNativePlatformComponents: only the Android build reads this folder
import { type Permission as AndroidPermission, PermissionsAndroid } from 'react-native'
import type { LocationSwitch, Permission, Permissions } from '../contract'
import { facts } from './facts'

const { PERMISSIONS, RESULTS } = PermissionsAndroid

const android: Record<Permission, { name: AndroidPermission; since: number }> = {
  'bluetooth-scan': { name: PERMISSIONS.BLUETOOTH_SCAN, since: 31 },
  'bluetooth-connect': { name: PERMISSIONS.BLUETOOTH_CONNECT, since: 31 },
  'fine-location': { name: PERMISSIONS.ACCESS_FINE_LOCATION, since: 23 },
  'background-location': { name: PERMISSIONS.ACCESS_BACKGROUND_LOCATION, since: 29 },
  'nearby-wifi': { name: PERMISSIONS.NEARBY_WIFI_DEVICES, since: 33 },
  notifications: { name: PERMISSIONS.POST_NOTIFICATIONS, since: 33 },
}

/** Older systems grant what they don't know at installation. */
const asked = (permission: Permission) => facts.apiLevel >= android[permission].since

export const permissions: Permissions = {
  check: async permission => !asked(permission) || PermissionsAndroid.check(android[permission].name),
  async request(list) {
    const answers = await PermissionsAndroid.requestMultiple(list.filter(asked).map(p => android[p].name))
    return list.map(permission => {
      const answer = asked(permission) ? answers[android[permission].name] : RESULTS.GRANTED
      if (answer === RESULTS.GRANTED) return 'granted'
      return answer === RESULTS.NEVER_ASK_AGAIN ? 'never-ask-again' : 'denied'
    })
  },
}

export const locationSwitch: LocationSwitch = {
  isOn: () => Location.hasServicesEnabledAsync(),
  turnOn: () => Location.enableNetworkProviderAsync(),
}
