import type { WorldPort } from '../link.ts'
import type { PhoneClock } from './clock.ts'
import type { Answers, Foreign } from './engine.ts'

interface Link {
  number: number
  name: string | null
  mtu: number
  /** By the transaction in which the app asked for them. */
  monitors: Map<string, { characteristic: Foreign; end(error: Trouble): void }>
}

/** What the radio library's native side tells of a failure. */
interface Trouble {
  errorCode: number
  message: string
  attErrorCode?: number | null
}

/** An error as react-native-ble-plx reads it. */
const radioError = ({ errorCode = 0, message, attErrorCode = null }: Partial<Trouble>) =>
  new Error(JSON.stringify({ errorCode, attErrorCode, reason: message, internalMessage: message }))

interface Parts {
  port: WorldPort
  clock: PhoneClock
  isOn(): boolean
  emit(event: string, value: unknown): void
  /** Throws unless the person has allowed it. */
  needPermission(name: string): void
}

/** The native side of react-native-ble-plx, over the port that the simulated world gives a phone. */
export function createRadio({ port, clock, isOn, emit, needPermission }: Parts) {
  const links = new Map<string, Link>() // by address
  let wanted: string[] | null = null // the services that a scan looks for

  function lose(address: string) {
    const link = links.get(address)
    if (!link) return
    links.delete(address)
    for (const { end } of link.monitors.values()) end({ errorCode: 201, message: 'Disconnected' })
    emit('DisconnectionEvent', [null, { id: address }])
  }
  function linkTo(address: string) {
    const link = links.get(address)
    if (!link) throw { errorCode: 205, message: `${address} is not connected` }
    return link
  }
  const device = (id: string) => ({ id, name: links.get(id)?.name ?? null, mtu: links.get(id)?.mtu ?? 23 })
  const described = (deviceID: string, serviceUUID: string, uuid: string, value: string | null = null) => ({
    ...{ id: 1, deviceID, serviceUUID, uuid, value },
  })

  async function connect(
    address: string,
    { timeout, requestMTU = 23 }: { timeout?: number; requestMTU?: number },
  ) {
    needPermission('android.permission.BLUETOOTH_CONNECT')
    const late = new Promise<never>((_, reject) => {
      if (timeout) clock.schedule(() => reject({ errorCode: 3, message: 'Timed out' }), timeout)
    })
    const { link, name, mtu } = await Promise.race([port.connect(address, requestMTU), late])
    links.set(address, { number: link, name, mtu, monitors: new Map() })
    return device(address)
  }

  const functions = {
    state: () => (isOn() ? 'PoweredOn' : 'PoweredOff'),
    startDeviceScan(services: string[] | null) {
      if (!isOn()) throw { errorCode: 102, message: 'Bluetooth is off' }
      needPermission('android.permission.BLUETOOTH_SCAN')
      wanted = services ?? []
      void port.setScanning(true)
    },
    stopDeviceScan() {
      wanted = null
      void port.setScanning(false)
    },
    connectToDevice: connect,
    isDeviceConnected: (address: string) => links.has(address),
    async cancelDeviceConnection(address: string) {
      await port.disconnect(linkTo(address).number)
      lose(address)
      return device(address)
    },
    requestConnectionPriorityForDevice: device,
    async requestMTUForDevice(address: string, mtu: number) {
      const link = linkTo(address)
      link.mtu = await port.requestMtu(link.number, mtu)
      return device(address)
    },
    async readRSSIForDevice(address: string) {
      return { ...device(address), rssi: await port.rssi(linkTo(address).number) }
    },
    async discoverAllServicesAndCharacteristicsForDevice(address: string) {
      await port.discover(linkTo(address).number)
      return device(address)
    },
    servicesForDevice: () => [],
    async characteristicsForDevice(address: string, service: string) {
      const found = await port.characteristics(linkTo(address).number, service)
      return found.map(each => ({ ...described(address, service, each.uuid), ...each }))
    },
    async readCharacteristicForDevice(address: string, service: string, uuid: string) {
      return described(address, service, uuid, await port.read(linkTo(address).number, service, uuid))
    },
    async writeCharacteristicForDevice(
      address: string,
      service: string,
      uuid: string,
      value: string,
      withResponse: boolean,
    ) {
      await port.write(linkTo(address).number, service, uuid, value, withResponse)
      return described(address, service, uuid, value)
    },
    /** Answers only when it ends. */
    monitorCharacteristicForDevice: (address: string, service: string, uuid: string, transaction: string) =>
      new Promise((_, reject) => {
        const { number, monitors } = linkTo(address)
        const end = (error: Trouble) => void (monitors.delete(transaction) && reject(error))
        monitors.set(transaction, { characteristic: described(address, service, uuid), end })
        port.setNotifying(number, service, uuid, true).catch(end)
      }),
    cancelTransaction(transaction: string) {
      for (const { monitors } of links.values())
        monitors.get(transaction)?.end({ errorCode: 2, message: 'Cancelled' })
    },
  }
  const answers: Answers = {}
  for (const event of [
    'ScanEvent',
    'ReadEvent',
    'StateChangeEvent',
    'RestoreStateEvent',
    'DisconnectionEvent',
  ])
    answers[event] = event
  for (const [name, run] of Object.entries<Foreign>(functions))
    answers[name] = async (...given: unknown[]) => {
      try {
        return await run(...given)
      } catch (error) {
        throw radioError(error as Trouble)
      }
    }

  return {
    answers,
    /** What the world tells of devices around. */
    hear(event: Foreign) {
      const [address, link] = [...links].find(([, { number }]) => number === event.link) ?? []
      if (event.type === 'advertisement') {
        const { advertisement, services } = event
        if (wanted && (wanted.length === 0 || wanted.some(service => services.includes(service))))
          emit('ScanEvent', [null, { ...advertisement, serviceUUIDs: services }])
      } else if (event.type === 'disconnected' && address) lose(address)
      else if (event.type === 'value' && link)
        for (const [transaction, { characteristic }] of link.monitors)
          if (characteristic.uuid.toLowerCase() === event.characteristic.toLowerCase())
            emit('ReadEvent', [null, { ...characteristic, value: event.value }, transaction])
    },
  }
}
