import { isBluetoothOn } from '@/ble/radio/adapter'
import { permissions, systemPages } from '@/platform'
import { endBatterySaving, isBatteryOptimized } from '@/services/arrival/close-scan'

export type Need = 'bluetooth' | 'battery' | 'notifications'

interface Check {
  /** None where the phone can't tell. */
  look(): Promise<boolean | undefined>
  /** Answers whether the need is met now; false also when only a page of the phone can tell. */
  fix(): Promise<boolean>
}

/** What the phone must allow, whether it does, and the shortest way there. */
export const CHECKS: Record<Need, Check> = {
  bluetooth: {
    look: isBluetoothOn,
    async fix() {
      await systemPages.sendIntent('android.settings.BLUETOOTH_SETTINGS').catch(openAppSettings)
      return false
    },
  },
  battery: {
    async look() {
      const isOptimized = isBatteryOptimized()
      return isOptimized === null ? undefined : !isOptimized
    },
    async fix() {
      endBatterySaving()
      return false
    },
  },
  notifications: {
    look: () => permissions.check('notifications').catch(() => false),
    async fix() {
      const [answer] = await permissions.request(['notifications']).catch(() => [])
      if (answer !== 'granted') await openAppSettings()
      return answer === 'granted'
    },
  },
}

function openAppSettings() {
  return systemPages.openAppSettings().catch(() => {})
}
