import { flushDoorReports } from '@/ble/reports/door-report-queue'
import { reconcileUnlockLog } from '@/ble/reports/native-unlocks'
import { flushUnlockFailures } from '@/ble/reports/unlock-failure-queue'
import { ensureKeyRegistered, isKeyRegistered } from '@/core/keys/unlock-key'
import { onReconnected } from '@/core/session/connectivity'
import { repeat } from '@/lib/repeat'
import { MINUTE_MS } from '@/lib/time'
import { appState, type Unsubscribe } from '@/platform'
import { registerFwNotifications } from '@/services/firmware/fw-notifications'
import { dismissOldNotices } from '@/services/notices/notices'
import { registerForPush, registerLate, registerPushRouting } from '@/services/notices/push'
import { fetchAhead } from '@/store/device/hubs/fetch-ahead'
import { useStore } from '@/store/device-store'
import { hydratePeopleMeta, readPeopleAgain } from '@/store/people-notes/people-sync'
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
    repeat(catchUp, MINUTE_MS),
    appState.subscribe(state => {
      // Android lists a few dozen notices of an app and drops all that follow, also an alarm.
      if (state === 'background') dismissOldNotices().catch(ignore)
      if (state !== 'active') return
      void registerKeyBeside(load())
      readPeopleAgain()
      registerLate().catch(ignore)
      sendReports()
    }),
    onReconnected(() => {
      void registerKeyBeside()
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

/** What an open app would miss. */
async function catchUp() {
  if (appState.current() !== 'active') return
  // The server may have been silent at first.
  if (!isKeyRegistered()) await registerKey()
  // Any page may show which hubs are online, and a heartbeat proves that for minutes only.
  await useStore.getState().refreshHeartbeats()
}

/** A load gets a new token when the old one has expired, as it mostly has at a start. The registration needs a valid one. */
async function registerKeyBeside(load?: Promise<void>) {
  const isRegistered = registerKey()
  await load
  // Only now do the key lists have it.
  if ((await isRegistered) || (await registerKey())) fetchAhead(useStore)
}

/** Answers whether the server knows the phone's key now. */
const registerKey = () =>
  ensureKeyRegistered().then(
    () => true,
    () => false,
  )

function sendReports(options?: { ignoreBackoff: boolean }) {
  void reconcileUnlockLog(useStore.getState().modules, options)
  void flushDoorReports()
  void flushUnlockFailures(options)
}

/** Whoever needs the notices is told in their settings. */
const ignore = () => {}
