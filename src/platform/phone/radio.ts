import {
  BleErrorCode,
  BleManager,
  ConnectionPriority,
  type Device,
  ScanMode,
  type State,
} from 'react-native-ble-plx'
import type { AdapterState, BleCentral, BleDevice } from '../contract'

let manager: BleManager | undefined
const stack = () => {
  manager ??= new BleManager()
  return manager
}

// Fails only when there is no scan to stop.
const stop = () =>
  void stack()
    .stopDeviceScan()
    .catch(() => {})

const adapterState = (state: State) => state as string as AdapterState

/**
 * The stack knows devices by their address alone: a handle left over from a lost connection would read, write and
 * disconnect on the one that came after it. This one ends with its own.
 */
function connected(opened: Device): BleDevice {
  let { mtu } = opened
  let isOpen = true
  const end = opened.onDisconnected(() => {
    isOpen = false
    end.remove()
  })
  function device() {
    if (isOpen) return opened
    const errorCode = BleErrorCode.DeviceNotConnected
    throw Object.assign(new Error(`Device ${opened.id} is not connected`), { errorCode })
  }

  return {
    id: opened.id,
    name: opened.name,
    get mtu() {
      return mtu
    },
    requestHighPriority: async () => void (await device().requestConnectionPriority(ConnectionPriority.High)),
    discover: async () => void (await device().discoverAllServicesAndCharacteristics()),
    async requestMtu(wanted) {
      ;({ mtu } = await device().requestMTU(wanted))
    },
    characteristics: async service => device().characteristicsForService(service),
    read: async (service, characteristic) =>
      (await device().readCharacteristicForService(service, characteristic)).value,
    async write(service, characteristic, value, withResponse) {
      if (withResponse)
        await device().writeCharacteristicWithResponseForService(service, characteristic, value)
      else await device().writeCharacteristicWithoutResponseForService(service, characteristic, value)
    },
    monitor(service, characteristic, listener) {
      let stopped = false
      const subscription = opened.monitorCharacteristicForService(service, characteristic, (error, found) => {
        // The stack reports our own stop as an error.
        if (!stopped) listener(error, found?.value ?? null)
      })
      return () => {
        stopped = true
        subscription.remove()
      }
    },
    async readRssi() {
      const { rssi } = await device().readRSSI()
      if (rssi === null) throw new Error('no RSSI')
      return rssi
    },
    onDisconnected(listener) {
      const subscription = opened.onDisconnected(() => {
        subscription.remove()
        listener()
      })
      return () => subscription.remove()
    },
    cancelConnection: async () => void (await device().cancelConnection()),
  }
}

export const ble: BleCentral = {
  state: async () => adapterState(await stack().state()),
  onStateChange(listener) {
    const subscription = stack().onStateChange(state => listener(adapterState(state)))
    return () => subscription.remove()
  },
  startScan({ allowDuplicates, services }, listener) {
    // A start without a stop would leave the previous listener attached.
    stop()
    stack()
      .startDeviceScan(services ?? null, { allowDuplicates, scanMode: ScanMode.LowLatency }, listener)
      .catch(error => listener(error, null))
  },
  stopScan: stop,
  connect: async (id, { timeoutMs, mtu }) =>
    connected(await stack().connectToDevice(id, { timeout: timeoutMs, ...(mtu && { requestMTU: mtu }) })),
}
