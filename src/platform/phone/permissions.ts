import AsyncStorage from '@react-native-async-storage/async-storage'
import { getPermissionsAsync, requestPermissionsAsync } from 'expo-notifications'
// biome-ignore lint/correctness/useReactNativePlatformComponents: only the Android build reads this folder
import { type Permission as AndroidPermission, PermissionsAndroid } from 'react-native'
import type { Permission, PermissionAnswer, Permissions } from '../contract'
import { facts } from './facts'

const { PERMISSIONS, RESULTS } = PermissionsAndroid

const android: Record<Exclude<Permission, 'notifications'>, { name: AndroidPermission; since: number }> = {
  'bluetooth-scan': { name: PERMISSIONS.BLUETOOTH_SCAN, since: 31 },
  'bluetooth-connect': { name: PERMISSIONS.BLUETOOTH_CONNECT, since: 31 },
  'fine-location': { name: PERMISSIONS.ACCESS_FINE_LOCATION, since: 23 },
  'background-location': { name: PERMISSIONS.ACCESS_BACKGROUND_LOCATION, since: 29 },
  'nearby-wifi': { name: PERMISSIONS.NEARBY_WIFI_DEVICES, since: 33 },
}

/** Undefined for what an older system grants at installation. */
const nameOf = (permission: Permission) =>
  permission !== 'notifications' && facts.apiLevel >= android[permission].since
    ? android[permission].name
    : undefined

const markOf = (permission: Permission) => `permission-asked:${permission}`

export const permissions: Permissions = {
  async check(permission) {
    // Older systems don't ask for notices, but people can switch them off there too.
    if (permission === 'notifications') return (await getPermissionsAsync()).granted
    const name = nameOf(permission)
    return name === undefined || PermissionsAndroid.check(name)
  },
  async request(list) {
    // Android doesn't tell apart who was never asked and who said no.
    await AsyncStorage.multiSet(list.map(permission => [markOf(permission), '1']))
    const names = list.flatMap(permission => nameOf(permission) ?? [])
    // The system ignores who asks for the exact location alone.
    if (names.includes(PERMISSIONS.ACCESS_FINE_LOCATION)) names.push(PERMISSIONS.ACCESS_COARSE_LOCATION)
    const answers = names.length > 0 ? await PermissionsAndroid.requestMultiple(names) : undefined
    const forNotices = list.includes('notifications') ? await requestPermissionsAsync() : undefined

    return list.map((permission): PermissionAnswer => {
      if (permission === 'notifications' && forNotices) {
        if (forNotices.granted) return 'granted'
        return forNotices.canAskAgain ? 'denied' : 'never-ask-again'
      }
      const name = nameOf(permission)
      const answer = name ? answers?.[name] : RESULTS.GRANTED
      if (answer === RESULTS.GRANTED) return 'granted'
      return answer === RESULTS.NEVER_ASK_AGAIN ? 'never-ask-again' : 'denied'
    })
  },
  wasAsked: async permission => (await AsyncStorage.getItem(markOf(permission))) !== null,
}
