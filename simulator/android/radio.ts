import { createLine, type Line } from '../line.ts'
import type { WorldPort } from '../link.ts'
import type { Clock } from './clock.ts'
import type { Answers, Foreign } from './engine.ts'

/** So long the phone takes a link for open over which nothing comes any more. */
const SILENCE_MS = 5000
/** So long it takes one for open that has ended. */
const STALE_MS = 50

interface Link {
  number: number
  /** Its steps run one after the other. */
  inLine: Line
  /** Rejects when it ends. */
  lost: Promise<never>
  end(): void
  /** The device has fallen silent: no step is answered any more. */
  isSilent: boolean
  /** Whether the device is to confirm what is written, by characteristic. */
  confirms: Map<string, boolean>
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
  clock: Clock
  isOn(): boolean
  emit(event: string, value: unknown): void
  /** Throws unless the person has allowed it. */
  needPermission(name: string): void
}

/**
 * The native side of react-native-ble-plx, over the port that the simulated world gives a phone. It makes one connect at a
 * time, and lets the steps of a link wait in a line.
 */
export function createRadio({ port, clock, isOn, emit, needPermission }: Parts) {
  const links = new Map<string, Link>() // by address
  const stale = new Set<string>()
  const connecting = new Map<string, (error: Trouble) => void>()
  const nextConnect = createLine()
  let wanted: string[] | null = null // the services that a scan looks for
  let hasClient = false

  function lose(address: string) {
    const link = links.get(address)
    if (!link) return
    links.delete(address)
    link.end()
    stale.add(address)
    clock.schedule(() => stale.delete(address), STALE_MS)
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
    id: 1,
    deviceID,
    serviceUUID,
    uuid,
    value,
  })

  async function connect(
    address: string,
    { timeout, requestMTU = 23 }: { timeout?: number; requestMTU?: number },
  ) {
    needPermission('android.permission.BLUETOOTH_CONNECT')
    let isGivenUp = false
    const givenUp = new Promise<never>((_, reject) => {
      const giveUp = (error: Trouble) => {
        isGivenUp = true
        reject(error)
      }
      connecting.set(address, giveUp)
      if (timeout) clock.schedule(() => giveUp({ errorCode: 3, message: 'Timed out' }), timeout)
    })
    const turn = nextConnect(async () => {
      if (isGivenUp) return
      const attempt = port.connect(address, requestMTU)
      attempt.then(({ link }) => void (isGivenUp && port.disconnect(link))).catch(() => {})
      const { link: number, name, mtu } = await Promise.race([attempt, givenUp])
      let end = () => {}
      const lost = new Promise<never>((_, reject) => {
        end = () => reject({ errorCode: 201, message: 'Disconnected' })
      })
      lost.catch(() => {})
      const rest = { inLine: createLine(), monitors: new Map(), isSilent: false, confirms: new Map() }
      links.set(address, { number, name, mtu, lost, end, ...rest })
    })
    await Promise.race([turn, givenUp]).finally(() => connecting.delete(address))
    return device(address)
  }

  /** A step over a link, once those before it have ended. */
  async function step<T>(address: string, run: (link: Link) => Promise<T>): Promise<T> {
    const link = linkTo(address)
    return link.inLine(() => {
      if (link.isSilent) clock.schedule(() => void port.disconnect(link.number), SILENCE_MS)
      return Promise.race([link.lost, link.isSilent ? new Promise<never>(() => {}) : run(link)])
    })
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
    isDeviceConnected: (address: string) => links.has(address) || stale.has(address),
    async cancelDeviceConnection(address: string) {
      const giveUp = connecting.get(address)
      if (giveUp) {
        giveUp({ errorCode: 2, message: 'Cancelled' })
        return device(address)
      }
      await port.disconnect(linkTo(address).number)
      lose(address)
      return device(address)
    },
    requestConnectionPriorityForDevice: (address: string) => step(address, async () => device(address)),
    requestMTUForDevice: (address: string, mtu: number) =>
      step(address, async link => {
        link.mtu = await port.requestMtu(link.number, mtu)
        return device(address)
      }),
    readRSSIForDevice: (address: string) =>
      step(address, async ({ number }) => ({ ...device(address), rssi: await port.rssi(number) })),
    discoverAllServicesAndCharacteristicsForDevice: (address: string) =>
      step(address, async ({ number }) => {
        await port.discover(number)
        return device(address)
      }),
    servicesForDevice: () => [],
    async characteristicsForDevice(address: string, service: string) {
      const found = await port.characteristics(linkTo(address).number, service)
      return found.map(each => ({ ...described(address, service, each.uuid), ...each }))
    },
    readCharacteristicForDevice: (address: string, service: string, uuid: string) =>
      step(address, async ({ number }) =>
        described(address, service, uuid, await port.read(number, service, uuid)),
      ),
    writeCharacteristicForDevice(
      address: string,
      service: string,
      uuid: string,
      value: string,
      withResponse: boolean,
    ) {
      // The library notes it on the characteristic at once. So it also goes for values that still wait for their turn.
      linkTo(address).confirms.set(uuid, withResponse)
      return step(address, async ({ number, confirms }) => {
        await port.write(number, service, uuid, value, confirms.get(uuid)!)
        return described(address, service, uuid, value)
      })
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
    destroyClient() {
      hasClient = false
      functions.stopDeviceScan()
      for (const address of [...connecting.keys(), ...links.keys()]) functions.cancelDeviceConnection(address)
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
        if (!hasClient) throw { errorCode: 1, message: 'BleManager has been destroyed' }
        return await run(...given)
      } catch (error) {
        throw radioError(error as Trouble)
      }
    }
  answers.createClient = () => {
    hasClient = true
  }

  return {
    answers,
    /** The devices that are connected fall silent; the phone notices only when it asks them something. */
    silence() {
      for (const link of links.values()) link.isSilent = true
    },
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
