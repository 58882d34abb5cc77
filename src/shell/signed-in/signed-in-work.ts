import { flushDoorReports } from '@/ble/reports/door-report-queue'
import { reconcileUnlockLog } from '@/ble/reports/native-unlocks'
import { flushUnlockFailures } from '@/ble/reports/unlock-failure-queue'
import { ensureKeyRegistered } from '@/core/keys/unlock-key'
import { currentSession } from '@/core/session/auth-store'
import { onReconnected } from '@/core/session/connectivity'
import { repeat } from '@/lib/repeat'
import { MINUTE_MS } from '@/lib/time'
import { appState, type Unsubscribe } from '@/platform'
import { registerFwNotifications } from '@/services/firmware/fw-notifications'
import { registerForPush, registerLate, registerPushRouting } from '@/services/notices/push'
import { fetchNewerAllowlists } from '@/store/device/hubs/allowlists'
import { useStore } from '@/store/device-store'
import { hydratePeopleMeta } from '@/store/people-notes/people-sync'
import { lookEvery } from '@/ui/now-tick'
import { restoreHousehold } from '../start/household'

/** What goes on while somebody is signed in, whatever they look at. Answers how to stop it. */
export function startSignedInWork(): Unsubscribe {
  let isStopped = false
  const load = () => (isStopped ? undefined : useStore.getState().fetchAll())

  void registerKeyBeside(restoreHousehold().then(load))
  void hydratePeopleMeta()
  registerForPush().catch(ignore)
  registerFwNotifications()

  const stops = [
    registerPushRouting(),
    lookEvery(MINUTE_MS, () => useStore.getState().endAccess()),
    repeat(learnHeartbeats, MINUTE_MS),
    repeat(registerLateKey, MINUTE_MS),
    appState.subscribe(state => {
      if (state !== 'active') return
      void registerKeyBeside(load())
      registerLate().catch(ignore)
      sendReports()
    }),
    onReconnected(() => {
      void registerKey()
      registerLate().catch(ignore)
      sendReports({ ignoreBackoff: true })
      void useStore.getState().flushParkingSetups()
    }),
  ]
  return () => {
    isStopped = true
    for (const stop of stops) stop()
  }
}

/** Any page may show which hubs are online, and a heartbeat proves that for minutes only. */
async function learnHeartbeats() {
  if (appState.current() !== 'active') return
  await useStore.getState().refreshHeartbeats()
  void fetchNewerAllowlists(useStore)
}

/** A load gets a new token when the old one has expired, as it mostly has at a start. The registration needs a valid one. */
async function registerKeyBeside(load: Promise<void> | undefined) {
  const isRegistered = registerKey()
  await load
  if (!(await isRegistered)) await registerKey()
  // Only now do they have this phone's key.
  void fetchNewerAllowlists(useStore)
}

/** The sign-in with which the server took the phone's key. */
let registeredBy: number | undefined

/** Answers whether the server knows the phone's key now. */
const registerKey = (session = currentSession()) =>
  ensureKeyRegistered().then(
    () => {
      registeredBy = session
      return true
    },
    () => false,
  )

/** Makes up for a server that was silent at first: until it has the key, each hub refuses the phone. */
async function registerLateKey() {
  if (appState.current() === 'active' && registeredBy !== currentSession()) await registerKey()
}

function sendReports(options?: { ignoreBackoff: boolean }) {
  void reconcileUnlockLog(useStore.getState().modules, options)
  void flushDoorReports()
  void flushUnlockFailures(options)
}

/** Who needs the notices is told in their settings. */
const ignore = () => {}
