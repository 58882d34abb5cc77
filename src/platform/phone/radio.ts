import { BleManager, ConnectionPriority, type Device, ScanMode, type State } from 'react-native-ble-plx'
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

function connected(device: Device): BleDevice {
  return {
    id: device.id,
    name: device.name,
    mtu: device.mtu,
    requestHighPriority: async () => void (await device.requestConnectionPriority(ConnectionPriority.High)),
    discover: async () => void (await device.discoverAllServicesAndCharacteristics()),
    requestMtu: async mtu => connected(await device.requestMTU(mtu)),
    characteristics: service => device.characteristicsForService(service),
    read: async (service, characteristic) =>
      (await device.readCharacteristicForService(service, characteristic)).value,
    async write(service, characteristic, value, withResponse) {
      if (withResponse) await device.writeCharacteristicWithResponseForService(service, characteristic, value)
      else await device.writeCharacteristicWithoutResponseForService(service, characteristic, value)
    },
    monitor(service, characteristic, listener) {
      let stopped = false
      const subscription = device.monitorCharacteristicForService(service, characteristic, (error, found) => {
        // The stack reports our own stop as an error.
        if (!stopped) listener(error, found?.value ?? null)
      })
      return () => {
        stopped = true
        subscription.remove()
      }
    },
    async readRssi() {
      const { rssi } = await device.readRSSI()
      if (rssi === null) throw new Error('no RSSI')
      return rssi
    },
    onDisconnected(listener) {
      const subscription = device.onDisconnected(() => listener())
      return () => subscription.remove()
    },
    cancelConnection: async () => void (await device.cancelConnection()),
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
