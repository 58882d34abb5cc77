import { nativeModule, systemPages } from '@/platform'

/** The app's native part that listens for doors in the background. A build may lack it, or some of its operations. */
const closeScan = nativeModule('CloseScan')

/** Whether the phone holds the app back to save battery; null when it can't tell. */
export function isBatteryOptimized(): boolean | null {
  try {
    const answer = closeScan?.isBatteryOptimized?.()
    return typeof answer === 'boolean' ? answer : null
  } catch {
    return null
  }
}

/** Lets the phone ask for an exemption from battery saving. Answers whether it could. */
export function requestBatteryExemption(): boolean {
  try {
    if (!closeScan?.requestBatteryExemption) return false
    closeScan.requestBatteryExemption()
    return true
  } catch {
    return false
  }
}

/** Leads to where the person can end the battery saving. */
export function endBatterySaving(): void {
  if (!requestBatteryExemption()) systemPages.openAppSettings().catch(() => {})
}
