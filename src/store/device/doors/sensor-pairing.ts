import { currentSession } from '@/core/session/auth-store'
import { tr } from '@/i18n/lookup'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { serverConfirmsPairing } from '@/model/door-state/door-poll'
import { type ByHub, type HubKey, hubKey } from '@/model/records/module'
import { BLE_CMD_PAIR_SENSOR, buildBleCmd } from '@/protocol/commands'
import { BLE_SENSOR_TWO_PHASE_MIN_FW } from '@/protocol/firmware'
import {
  BLE_RESULT_SENSOR_RADIO_REBOOT,
  BLE_RESULT_SENSOR_SEARCHING,
  RESULT_ACCEPTED,
  type VerdictCode,
} from '@/protocol/verdicts'
import { generation } from '../base/generation'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { forgetReleased, forgetSensorFw } from './sensor-records'

/** For so long a new sensor is awaited. */
export const PAIR_WAIT_MS = 300_000
/** For so long the server is asked for a door whose sensor this phone has seen. */
export const PAIR_CONFIRM_POLL_MS = 120_000
/** A hub itself looks for two minutes. */
export const PAIR_REARM_MS = 80_000
/** Nobody knows whether the hub has taken the command to pair. */
export const PAIR_OUTCOME_UNKNOWN = -1

export interface SensorPairingState {
  /** Since when a hub looks for its sensor. */
  pairTapAt: ByHub<number>
  /** Paired by this phone, while the server doesn't show the door yet. */
  pairConfirmedAt: ByHub<number>
}

interface PairOptions {
  /** Lets a hub that looks for its sensor go on looking, without a word. */
  rearm?: boolean
  /** An unclear outcome counts as sent: the hub will tell. */
  unknownWaits?: boolean
}

export interface SensorPairingActions {
  /** Lets the hub look for a new sensor, for that door. Answers nothing when it doesn't. */
  pairDoorSensor(
    moduleId: string,
    endpointId?: number,
    options?: PairOptions,
  ): Promise<VerdictCode | typeof PAIR_OUTCOME_UNKNOWN | undefined>
}

/** A hub that looks for its new sensor, and what was known of the last one when it began. */
interface Pairing {
  /** To be linked once the sensor is there. */
  door?: { moduleId: string; endpointId: number }
  /** The server still shows the last sensor's door. */
  showsLastDoor: boolean
  /** Of the last sensor. */
  epoch?: number
  end: ReturnType<typeof setTimeout>
}

const pairings = new Map<HubKey, Pairing>()
const epochs = new Map<HubKey, number>()
const confirmEnds = new Map<HubKey, ReturnType<typeof setTimeout>>()

/** How hubs get a door sensor. */
export const sensorPairing: Slice<SensorPairingState, SensorPairingActions> = {
  initial: { pairTapAt: {}, pairConfirmedAt: {} },

  actions: (_set, get, store) => ({
    async pairDoorSensor(moduleId, endpointId, { rearm = false, unknownWaits = false } = {}) {
      const module = moduleOf(store, moduleId)
      if (!module || (rearm && get().pairTapAt[hubKey(module)] === undefined)) return undefined
      const hub = hubKey(module)
      const session = currentSession()
      const hadSensor = get().deviceDoor[hub]?.paired
      let verdict = RESULT_ACCEPTED as VerdictCode
      const outcome = await get()._bleUnlock(moduleId, {
        kind: 'sensor',
        cmd: buildBleCmd(BLE_CMD_PAIR_SENSOR),
        softCodes: [BLE_RESULT_SENSOR_SEARCHING, BLE_RESULT_SENSOR_RADIO_REBOOT],
        onCode: code => {
          verdict = code
        },
        feedback: rearm ? 'inline' : undefined,
        quietUnknown: unknownWaits && !rearm,
      })
      const isUnclear = outcome === 'outcome-unknown' && unknownWaits && !rearm
      if (session !== currentSession() || (outcome !== 'accepted' && !isUnclear)) return undefined
      if (rearm) return verdict

      const door = endpointId === undefined ? undefined : { moduleId, endpointId }
      const isLinked =
        !isUnclear && verdict === RESULT_ACCEPTED && (get().deviceFw[hub] ?? 0) >= BLE_SENSOR_TWO_PHASE_MIN_FW
      begin(store, hub, isLinked ? undefined : door)
      if (isLinked && door) void get().setSensorEndpoint(moduleId, door.endpointId)
      // A hub that has just found the sensor may tell so before it answers.
      const reading = get().deviceDoor[hub]
      if (!hadSensor && reading?.live && reading.paired) confirmPairing(store, hub)
      return isUnclear ? PAIR_OUTCOME_UNKNOWN : verdict
    },
  }),

  forget() {
    for (const { end } of pairings.values()) clearTimeout(end)
    for (const end of confirmEnds.values()) clearTimeout(end)
    for (const kept of [pairings, epochs, confirmEnds]) kept.clear()
  },
}

function begin(store: DeviceStoreApi, hub: HubKey, door: Pairing['door']) {
  const { serverDoor, sensorSeen, pairTapAt } = store.getState()
  clearTimeout(pairings.get(hub)?.end)
  pairings.set(hub, {
    door,
    showsLastDoor: hub in serverDoor,
    epoch: sensorSeen[hub]?.epoch ?? epochs.get(hub),
    end: setTimeout(() => forgetPairing(store, hub), PAIR_WAIT_MS),
  })
  // A poll that runs may still tell of the last sensor.
  generation.doors++
  store.setState({ pairTapAt: { ...pairTapAt, [hub]: Date.now() } })
  forgetSensorFw(store, hub)
}

/** The hub no longer looks for a sensor. */
export function forgetPairing({ getState, setState }: DeviceStoreApi, hub: HubKey): void {
  clearTimeout(pairings.get(hub)?.end)
  pairings.delete(hub)
  const { [hub]: tapAt, ...pairTapAt } = getState().pairTapAt
  if (tapAt !== undefined) setState({ pairTapAt })
}

/** Somebody has chosen what the sensor watches: that counts, not the door that it was first meant for. */
export function forgetPairedDoor(hub: HubKey): void {
  const pairing = pairings.get(hub)
  if (pairing) pairing.door = undefined
}

const isAwaited = ({ getState }: DeviceStoreApi, hub: HubKey) => {
  const tapAt = getState().pairTapAt[hub]
  return tapAt !== undefined && Math.abs(Date.now() - tapAt) < PAIR_WAIT_MS
}

/** The hub has its new sensor. Whoever tells so first is believed. */
export function confirmPairing(store: DeviceStoreApi, hub: HubKey): void {
  const pairing = pairings.get(hub)
  if (!pairing || !isAwaited(store, hub)) return
  forgetPairing(store, hub)
  forgetReleased(store, hub)
  const { getState, setState } = store
  if (!(hub in getState().serverDoor)) {
    clearTimeout(confirmEnds.get(hub))
    confirmEnds.set(
      hub,
      setTimeout(() => endConfirm(store, hub), PAIR_CONFIRM_POLL_MS),
    )
    setState(({ pairConfirmedAt }) => ({ pairConfirmedAt: { ...pairConfirmedAt, [hub]: Date.now() } }))
  }
  getState().showToast(tr('door.paired'))
  if (pairing.door) void getState().setSensorEndpoint(pairing.door.moduleId, pairing.door.endpointId)
  else void getState().reloadAfterChange()
}

export function endConfirm({ getState, setState }: DeviceStoreApi, hub: HubKey): void {
  clearTimeout(confirmEnds.get(hub))
  confirmEnds.delete(hub)
  const { [hub]: at, ...pairConfirmedAt } = getState().pairConfirmedAt
  if (at !== undefined) setState({ pairConfirmedAt })
}

/** Whether the sensor of this epoch is the one that a pairing waits for. */
export function pairsAnew(store: DeviceStoreApi, hub: HubKey, epoch: number): boolean {
  const pairing = pairings.get(hub)
  const door = store.getState().deviceDoor[hub]
  if (!pairing || !isAwaited(store, hub) || door?.paired) return false
  return pairing.epoch === undefined ? !pairing.showsLastDoor && !door?.releasing : epoch > pairing.epoch
}

/** The sensor that the hub heard last. */
export function noteSensorEpoch(hub: HubKey, epoch: number): void {
  epochs.set(hub, epoch)
}

/** Drops the pairings that the server has come to show. */
export function settlePairConfirmed(store: DeviceStoreApi): void {
  const { pairConfirmedAt, serverDoor } = store.getState()
  for (const hub of Object.keys(pairConfirmedAt) as HubKey[]) if (serverDoor[hub]) endConfirm(store, hub)
}

/** Takes a pairing for done that only the server has seen. */
export function confirmPairingsFromServer(store: DeviceStoreApi): void {
  for (const [hub, pairing] of pairings) {
    const { serverDoor, pairTapAt, _onDoorSeen } = store.getState()
    const row = serverDoor[hub]
    if (pairing.showsLastDoor) {
      pairing.showsLastDoor = row !== undefined
      continue
    }
    if (!isAwaited(store, hub) || !serverConfirmsPairing(row, pairTapAt[hub] ?? 0)) continue
    _onDoorSeen(hub, { paired: true, candidate: false }, false)
    confirmPairing(store, hub)
  }
}

const asksToPair = (door: DoorObservation | undefined) =>
  door?.live === true && door.candidate === true && !door.paired

/** Keeps a hub looking for its sensor, for as long as the pairing waits. Answers how to stop. */
export function keepPairArmed(store: DeviceStoreApi, moduleId: string): () => void {
  const { getState, subscribe } = store
  const module = moduleOf(store, moduleId)
  if (!module) return () => {}
  const hub = hubKey(module)
  let isBusy = false
  const rearm = async () => {
    const { pairTapAt, deviceDoor, pairDoorSensor } = getState()
    if (isBusy || pairTapAt[hub] === undefined || deviceDoor[hub]?.paired) return
    isBusy = true
    await pairDoorSensor(moduleId, undefined, { rearm: true }).catch(() => {})
    isBusy = false
  }
  const timer = setInterval(rearm, PAIR_REARM_MS)
  const stop = subscribe((now, before) => {
    if (asksToPair(now.deviceDoor[hub]) && !asksToPair(before.deviceDoor[hub])) void rearm()
  })
  return () => {
    clearInterval(timer)
    stop()
  }
}
