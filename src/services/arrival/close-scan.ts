import { holdOtaReload } from '@/core/update-policy/bundle'
import { appState, nativeModule, systemPages } from '@/platform'

/** The app's native part that listens for doors in the background. A build may lack it, or some of its operations. */
const closeScan = nativeModule('CloseScan')

export const NEAR_SCAN_SUPPORTED = closeScan !== null

/** What the phone needs to offer a door by itself. It goes on with it also after the app was closed. */
export interface NearScanConfig {
  serviceUuid: string
  locks: { bleName: string; displayName: string; moduleId: string; rssiThreshold: number }[]
  /** In dBm, like those of the hubs. */
  rssiThreshold: number
  /** Between two notices. */
  cooldownMs: number
  /** Holds "{door}", where the phone puts the hub's name. */
  title: string
  body: string
  /** On the notice's button. */
  action: string
}

/** Answers how to stop. */
export function startNearScan(config: NearScanConfig): () => void {
  tell(() => closeScan?.start?.(config as never))
  return stopNearScan
}

export const stopNearScan = () => tell(() => closeScan?.stop?.())

/** Without the notice of a near door the app does everything else: nobody needs to hear of a scanner that fails. */
function tell(scanner: () => unknown) {
  try {
    scanner()
  } catch {}
}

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
    holdReloadUntilReturn()
    closeScan.requestBatteryExemption()
    return true
  } catch {
    return false
  }
}

/** Nobody is told when the question is answered: an update would take away the page below it. */
function holdReloadUntilReturn() {
  const letReload = holdOtaReload('page')
  const stop = appState.subscribe(state => {
    if (state !== 'active') return
    stop()
    letReload()
  })
}

/** Leads to where the person can end the battery saving. */
export function endBatterySaving(): void {
  if (!requestBatteryExemption()) systemPages.openAppSettings().catch(() => {})
}
