import { create } from 'zustand'
import { adoptNativeUnlocks, clearNativeAccountState, dropWarm, resetKeypadLock } from '@/ble/ble-index'
import { installerUnlock } from '@/core/keys/installer-unlock'
import { useAuthStore } from '@/core/session/auth-store'
import { type ArmingActions, arming } from './device/doors/arming'
import { type AutoCloseActions, autoClose } from './device/doors/auto-close'
import { type DoorSeenActions, type DoorSeenState, doorSeen } from './device/doors/door-seen'
import { type DoorsActions, type DoorsState, doors } from './device/doors/doors'
import { type ParkingSetupActions, parkingSetups } from './device/doors/parking-setups'
import { type SensorsActions, type SensorsState, sensors } from './device/doors/sensors'
import { connect } from './device/frame/connect'
import { type MessagesActions, type MessagesState, messages } from './device/frame/messages'
import { type PhoneActions, type PhoneState, phone } from './device/frame/phone'
import type { Slice } from './device/frame/slice'
import { type FirmwareActions, type FirmwareState, firmware } from './device/hubs/firmware'
import { type HubInfoActions, type HubInfoState, hubInfo } from './device/hubs/hub-info'
import { type SignalActions, type SignalState, signal } from './device/hubs/signal'
import { type ActivityActions, type ActivityState, activity } from './device/load/activity'
import { type LoadActions, type LoadState, load } from './device/load/load'
import { type RestoreActions, restore } from './device/load/restore'
import { type PeopleActions, type PeopleState, people } from './device/people/people'
import { type RightsActions, rights } from './device/people/rights'
import { type AdaptiveRoadActions, adaptiveRoad } from './device/roads/adaptive-road'
import { type AllowlistActions, allowlists } from './device/roads/allowlists'
import { type BleRoadActions, type BleRoadState, bleRoad } from './device/roads/ble-road'
import { type CommandsActions, type CommandsState, commands } from './device/roads/commands'
import { type ServerRoadActions, type ServerRoadState, serverRoad } from './device/roads/server-road'

/** What the app knows of the signed-in user's hubs and what it does with them, one slice for each capability. */
export interface DeviceState
  extends LoadState,
    ActivityState,
    DoorsState,
    DoorSeenState,
    HubInfoState,
    SignalState,
    SensorsState,
    MessagesState,
    FirmwareState,
    CommandsState,
    ServerRoadState,
    BleRoadState,
    PeopleState,
    PhoneState {}

export interface DeviceActions
  extends LoadActions,
    RestoreActions,
    ActivityActions,
    DoorsActions,
    DoorSeenActions,
    HubInfoActions,
    SignalActions,
    SensorsActions,
    MessagesActions,
    FirmwareActions,
    RightsActions,
    AllowlistActions,
    CommandsActions,
    ServerRoadActions,
    BleRoadActions,
    AdaptiveRoadActions,
    ArmingActions,
    AutoCloseActions,
    ParkingSetupActions,
    PeopleActions,
    PhoneActions {
  /** Forgets the leaving account; without an id that of the signed-in user. */
  reset(accountId?: number): void
}

export type DeviceStore = DeviceState & DeviceActions

/** What a sign-out puts back. */
const INITIAL: Omit<DeviceState, keyof PhoneState> = {
  ...load.initial,
  ...activity.initial,
  ...doors.initial,
  ...doorSeen.initial,
  ...hubInfo.initial,
  ...signal.initial,
  ...sensors.initial,
  ...messages.initial,
  ...firmware.initial,
  ...commands.initial,
  ...serverRoad.initial,
  ...bleRoad.initial,
  ...people.initial,
}

/** All of them, in the order in which a sign-out empties what they keep beside the state. */
const SLICES: Pick<Slice<unknown, unknown>, 'forget'>[] = [
  load,
  restore,
  activity,
  signal,
  commands,
  doors,
  doorSeen,
  sensors,
  hubInfo,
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
  people,
  phone,
]

export const useStore = create<DeviceStore>()((set, get, api) => ({
  ...INITIAL,
  ...phone.initial,
  ...load.actions(set, get, api),
  ...restore.actions(set, get, api),
  ...activity.actions(set, get, api),
  ...doors.actions(set, get, api),
  ...doorSeen.actions(set, get, api),
  ...hubInfo.actions(set, get, api),
  ...signal.actions(set, get, api),
  ...sensors.actions(set, get, api),
  ...messages.actions(set, get, api),
  ...firmware.actions(set, get, api),
  ...rights.actions(set, get, api),
  ...allowlists.actions(set, get, api),
  ...commands.actions(set, get, api),
  ...serverRoad.actions(set, get, api),
  ...bleRoad.actions(set, get, api),
  ...adaptiveRoad.actions(set, get, api),
  ...arming.actions(set, get, api),
  ...autoClose.actions(set, get, api),
  ...parkingSetups.actions(set, get, api),
  ...people.actions(set, get, api),
  ...phone.actions(set, get, api),

  reset(accountId = useAuthStore.getState().user?.id) {
    // The link tells of its door once more when it ends.
    dropWarm()
    for (const { forget } of SLICES) forget?.()
    resetKeypadLock()
    void installerUnlock.clear()
    // What was opened without the app belongs to who leaves, and only these hubs tell which doors it was.
    void adoptNativeUnlocks(get().modules, accountId)
    clearNativeAccountState()
    set(INITIAL)
  },
}))

connect(useStore)
