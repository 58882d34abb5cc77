import { create } from 'zustand'
import { adoptNativeUnlocks } from '@/ble/reports/native-unlocks'
import { dropWarm } from '@/ble/warm/warm-up'
import { installerUnlock } from '@/core/keys/installer-unlock'
import { clearNativeAccountState } from '@/core/keys/native-unlock'
import { useAuthStore } from '@/core/session/auth-store'
import { messages } from './device/base/messages'
import { phone } from './device/base/phone'
import type { Slice } from './device/base/slice'
import { arming } from './device/doors/arming'
import { autoClose } from './device/doors/auto-close'
import { doorSeen } from './device/doors/door-seen'
import { doors } from './device/doors/doors'
import { parkingSetups } from './device/doors/parking-setups'
import { sensorLinks } from './device/doors/sensor-links'
import { sensorPairing } from './device/doors/sensor-pairing'
import { sensorRelease } from './device/doors/sensor-release'
import { sensorUpdate } from './device/doors/sensor-update'
import { allowlists } from './device/hubs/allowlists'
import { changes } from './device/hubs/changes'
import { claim } from './device/hubs/claim'
import { firmware } from './device/hubs/firmware'
import { hubInfo } from './device/hubs/hub-info'
import { keypads } from './device/hubs/keypads'
import { radioCodes } from './device/hubs/radio-codes'
import { removal } from './device/hubs/removal'
import { signal } from './device/hubs/signal'
import { wifi } from './device/hubs/wifi'
import { activity } from './device/load/activity'
import { load } from './device/load/load'
import { restore } from './device/load/restore'
import { people } from './device/people/people'
import { rights } from './device/people/rights'
import { adaptiveRoad } from './device/roads/adaptive-road'
import { bleRoad } from './device/roads/ble-road'
import { commands } from './device/roads/commands'
import { serverRoad } from './device/roads/server-road'
import { startListeners } from './listeners'

/** Every capability of the store, in the order in which a sign-out empties what they keep beside the state. */
const SLICES = [
  load,
  restore,
  activity,
  signal,
  commands,
  doors,
  doorSeen,
  sensorPairing,
  sensorRelease,
  sensorLinks,
  sensorUpdate,
  hubInfo,
  keypads,
  allowlists,
  firmware,
  messages,
  rights,
  serverRoad,
  bleRoad,
  adaptiveRoad,
  arming,
  autoClose,
  parkingSetups,
  claim,
  changes,
  removal,
  wifi,
  radioCodes,
  people,
  phone,
]

/** What all parts have together. */
type Joined<P> = (P extends unknown ? (part: P) => void : never) extends (whole: infer W) => void ? W : never
const join = <P extends object>(parts: P[]): Joined<P> => Object.assign({}, ...parts)

type SliceOf = (typeof SLICES)[number]
type StateOf<S> = S extends Slice<infer State, infer _> ? State : never
type ActionsOf<S> = S extends Slice<infer _, infer Actions> ? Actions : never

/** What the app knows of the signed-in user's hubs. */
export interface DeviceState extends Joined<StateOf<SliceOf>> {}

export interface DeviceActions extends Joined<ActionsOf<SliceOf>> {
  /** Forgets the leaving account; without an id that of the signed-in user. */
  reset(accountId?: number): void
}

export interface DeviceStore extends DeviceState, DeviceActions {}

const initialOf = (slices: SliceOf[]) => join(slices.map(({ initial }) => initial))
/** What a sign-out puts back. */
const OF_ACCOUNT = initialOf(SLICES.filter(slice => slice !== phone))

export const useStore = create<DeviceStore>()((set, get, api) => ({
  ...initialOf(SLICES),
  ...join(SLICES.map(({ actions }) => actions(set, get, api))),

  reset(accountId = useAuthStore.getState().user?.id) {
    // The link tells of its door once more when it ends.
    dropWarm()
    for (const { forget } of SLICES) forget?.()
    void installerUnlock.clear()
    // What was opened without the app belongs to whoever leaves, and only these hubs tell which doors it was.
    void adoptNativeUnlocks(get().modules, accountId)
    clearNativeAccountState()
    set(OF_ACCOUNT)
  },
}))

startListeners(useStore)
