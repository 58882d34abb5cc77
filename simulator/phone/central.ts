import type * as c from '@/platform/contract'
import { createLine } from '../line'
import { RadioError, type WorldPort } from '../link'
import { Signal } from '../signal'
import type { Phone } from './device'
import type { Step } from './faults'

/** Android mutes an app that starts more scans than this in the window; suspend and resume count as starts. */
const SCAN_STARTS = 5
const SCAN_WINDOW_MS = 30_000

const OFF_CODES: Partial<Record<c.AdapterState, number>> = {
  PoweredOff: 102,
  Unauthorized: 101,
  Unsupported: 100,
  Unknown: 103,
  Resetting: 104,
}

const fourDigits = (uuid: string) => uuid.slice(4, 8)

/** For what the phone tells its world in passing: a link that is lost meanwhile is no failure. */
const unheeded = (telling: Promise<void> | undefined) => void telling?.catch(() => {})

interface Connection {
  address: string
  link: number
  isOpen: boolean
  isDiscovered: boolean
  ended: Signal
  values: Signal<{ characteristic: string; value: string }>
  /** Rejects when the connection ends, and with it every operation that still waits. */
  lost: Promise<never>
}

type ConnectOptions = Parameters<c.BleCentral['connect']>[1]

export function createCentral(phone: Phone): c.BleCentral {
  const connections = new Map<number, Connection>()
  const scanStarts: number[] = []
  const nextConnect = createLine()
  let stopHearing: c.Unsubscribe | null = null
  let hasAppEnded = false

  function end(connection: Connection | undefined) {
    if (!connection?.isOpen) return
    connection.isOpen = false
    connections.delete(connection.link)
    connection.ended.emit()
  }

  function cut(connection: Connection) {
    unheeded(phone.port?.disconnect(connection.link))
    end(connection)
  }

  phone.untilAppEnds(
    phone.heard.subscribe(event => {
      if (event.type === 'disconnected') end(connections.get(event.link))
      if (event.type === 'value') connections.get(event.link)?.values.emit(event)
    }),
  )
  const cutAll = () => [...connections.values()].forEach(cut)
  phone.untilAppEnds(phone.linksCut.subscribe(cutAll))
  phone.untilAppEnds(phone.watch('bluetooth', state => state !== 'PoweredOn' && cutAll()))
  // The links of an app that has ended close without a word to it.
  phone.untilAppEnds(() => {
    hasAppEnded = true
    for (const connection of connections.values()) {
      connection.isOpen = false
      unheeded(phone.port?.disconnect(connection.link))
    }
  })

  /** Throws what the stack says when the phone can't use its radio now. */
  function needRadio(permission: 'bluetooth-scan' | 'bluetooth-connect') {
    const off = OFF_CODES[phone.now.bluetooth]
    if (off !== undefined) throw new RadioError(off, `Bluetooth is ${phone.now.bluetooth}`)
    const needed = phone.facts.apiLevel >= 31 ? permission : 'fine-location'
    if (!phone.now.granted.includes(needed)) throw new RadioError(101, `${needed} is not granted`)
    if (permission === 'bluetooth-scan' && needed === 'fine-location' && !phone.now.locationOn)
      throw new RadioError(601, 'Location services are disabled')
  }

  function stopScan() {
    stopHearing?.()
    stopHearing = null
  }

  function startScan(
    options: c.ScanOptions,
    listener: (error: c.BleStackError | null, found: c.Advertisement | null) => void,
  ) {
    stopScan()
    const now = performance.now()
    while (scanStarts[0] !== undefined && now - scanStarts[0] >= SCAN_WINDOW_MS) scanStarts.shift()
    const isMuted = scanStarts.length >= SCAN_STARTS
    scanStarts.push(now)

    const stops: c.Unsubscribe[] = [
      phone.heard.subscribe(event => {
        if (isMuted || event.type !== 'advertisement') return
        const { advertisement, services } = event
        if (options.services && !options.services.some(service => services.includes(service))) return
        listener(null, advertisement)
      }),
      phone.watch('bluetooth', state => {
        if (state === 'PoweredOn') return
        stopScan()
        listener(new RadioError(OFF_CODES[state] ?? 0, `Bluetooth is ${state}`), null)
      }),
    ]
    const stop = phone.untilAppEnds(() => {
      for (const unsubscribe of stops) unsubscribe()
    })
    stopHearing = stop
    phone.faults
      .around('scan', () => {
        needRadio('bluetooth-scan')
        if (stopHearing === stop) stops.push(phone.scan())
      })
      .catch(error => {
        if (stopHearing !== stop) return
        stopScan()
        listener(error, null)
      })
  }

  function handle(connection: Connection, name: string | null, firstMtu: number): c.BleDevice {
    const { address, link } = connection
    let mtu = firstMtu
    const notConnected = () => new RadioError(205, `Device ${address} is not connected`)

    const inLine = createLine()
    /** One operation on the open connection, after those before it. */
    const operate: typeof begin = (...step) => inLine(() => begin(...step))

    /** When the connection ends, so does the wait. */
    async function begin<T>(
      step: Step,
      run: (port: WorldPort) => Promise<T>,
      onTurn?: () => void,
    ): Promise<T> {
      if (!connection.isOpen) throw notConnected()
      onTurn?.()
      const answer = phone.faults.around(step, () => {
        if (!connection.isOpen || !phone.port) throw notConnected()
        return run(phone.port)
      })
      const result = await Promise.race([answer, connection.lost])
      if (!connection.isOpen) return connection.lost
      return result
    }
    function needDiscovery() {
      if (!connection.isDiscovered) throw new RadioError(303, `Services of ${address} are not discovered`)
    }

    return {
      id: address,
      name,
      get mtu() {
        return mtu
      },
      requestHighPriority: () => operate('priority', async () => {}),
      discover: async () => {
        await operate('discover', port => port.discover(link))
        connection.isDiscovered = true
      },
      requestMtu: async wanted => {
        mtu = await operate('mtu', port => port.requestMtu(link, wanted))
      },
      characteristics: service =>
        begin('characteristics', port => {
          needDiscovery()
          return port.characteristics(link, service)
        }),
      read: (service, characteristic) =>
        operate(`read ${fourDigits(characteristic)}`, port => {
          needDiscovery()
          return port.read(link, service, characteristic)
        }),
      // Bulk data goes out without an answer to wait for.
      write: (service, characteristic, value, withResponse, onTurn) =>
        (withResponse ? operate : begin)(
          `write ${fourDigits(characteristic)}`,
          port => {
            needDiscovery()
            return port.write(link, service, characteristic, value, withResponse)
          },
          onTurn,
        ),
      monitor: (service, characteristic, listener) => {
        const stops = [
          connection.values.subscribe(event => {
            if (event.characteristic === characteristic.toLowerCase()) listener(null, event.value)
          }),
          connection.ended.subscribe(() =>
            listener(new RadioError(201, `Device ${address} disconnected`), null),
          ),
        ]
        const stop = () => {
          for (const unsubscribe of stops) unsubscribe()
        }
        operate(`notify ${fourDigits(characteristic)}`, port => {
          needDiscovery()
          return port.setNotifying(link, service, characteristic, true)
        }).catch(error => {
          if (!connection.isOpen) return
          stop()
          listener(error, null)
        })
        return () => {
          stop()
          if (connection.isOpen) unheeded(phone.port?.setNotifying(link, service, characteristic, false))
        }
      },
      readRssi: () => operate('rssi', port => port.rssi(link)),
      onDisconnected: listener => connection.ended.subscribe(listener),
      cancelConnection: async () => {
        if (!connection.isOpen) throw notConnected()
        await phone.faults.around('disconnect', () => cut(connection))
      },
    }
  }

  async function connect(address: string, { timeoutMs, mtu = 23, signal }: ConnectOptions) {
    needRadio('bluetooth-connect')
    for (const old of connections.values()) if (old.address === address) cut(old)

    const stops: c.Unsubscribe[] = []
    let isGivenUp = false
    const givenUp = new Promise<never>((_, reject) => {
      const giveUp = (code: number, reason: string) => {
        isGivenUp = true
        reject(new RadioError(code, `Connecting: ${reason}`))
      }
      const cancel = () => giveUp(2, 'cancelled')
      if (signal?.aborted) cancel()
      signal?.addEventListener('abort', cancel)
      const timer = setTimeout(giveUp, timeoutMs, 3, 'timed out')
      stops.push(
        () => clearTimeout(timer),
        () => signal?.removeEventListener('abort', cancel),
        phone.watch('bluetooth', state => giveUp(OFF_CODES[state] ?? 0, `Bluetooth is ${state}`)),
      )
    })
    const turn = nextConnect(() => {
      const attempt = (!isGivenUp && phone.port?.connect(address, mtu)) || new Promise<never>(() => {})
      return Promise.race([attempt, givenUp]).catch(error => {
        attempt.then(late => unheeded(phone.port?.disconnect(late.link))).catch(() => {})
        throw error
      })
    })
    const opened = await Promise.race([turn, givenUp]).finally(() => {
      for (const stop of stops) stop()
    })
    if (hasAppEnded) {
      unheeded(phone.port?.disconnect(opened.link))
      throw new RadioError(1, 'The app that asked has ended; import @/platform anew after a restart')
    }

    const ended = new Signal()
    const lost = new Promise<never>((_, reject) => {
      ended.subscribe(() => reject(new RadioError(201, `Device ${address} was disconnected`)))
    })
    lost.catch(() => {})
    const connection: Connection = {
      address,
      link: opened.link,
      isOpen: true,
      isDiscovered: false,
      ended,
      values: new Signal(),
      lost,
    }
    connections.set(opened.link, connection)
    return { connection, device: handle(connection, opened.name, opened.mtu) }
  }

  return {
    state: () => phone.faults.around('adapter state', () => phone.now.bluetooth),
    onStateChange: listener => phone.untilAppEnds(phone.watch('bluetooth', listener)),
    startScan,
    stopScan,
    connect: async (address, options) => {
      const { connection, device } = await phone.faults.around('connect', () => connect(address, options))
      return connection.isOpen ? device : connection.lost
    },
  }
}
