/** The way from a phone in a browser to its world in another process: the calls and events of `link.ts` as JSON. */
import type { WebSocket as ServerSocket } from 'ws'
import { type Joinable, RadioError, type WorldEvent, type WorldPort } from './link.ts'

type Call = keyof WorldPort
type Request = { id: number; call: Call; args: unknown[] }
type Answer = { id: number; value?: unknown; error?: { code: number; message: string; att: number | null } }
type Message = Answer | { event: WorldEvent }

const CALLS: Record<Call, true> = {
  setScanning: true,
  connect: true,
  disconnect: true,
  discover: true,
  requestMtu: true,
  characteristics: true,
  read: true,
  write: true,
  setNotifying: true,
  rssi: true,
  networks: true,
  leave: true,
}

/** The world's end: the phone behind the socket is in the world until the socket closes. */
export function serveSocket(socket: ServerSocket, world: Joinable) {
  const send = (message: Message) => socket.send(JSON.stringify(message))
  const port = world.join(event => send({ event }))

  socket.on('message', async data => {
    const { id, call, args } = JSON.parse(String(data)) as Request
    if (!Object.hasOwn(CALLS, call)) return socket.close(1008, 'unknown call')
    try {
      const run = port[call] as (...args: unknown[]) => Promise<unknown>
      send({ id, value: await run(...args) })
    } catch (error) {
      if (!(error instanceof RadioError)) console.error(error)
      const { errorCode = 0, attErrorCode = null } = error as Partial<RadioError>
      send({ id, error: { code: errorCode, message: String((error as Error).message), att: attErrorCode } })
    }
  })
  socket.on('close', () => void port.leave())
}

const RETRY_MS = 500

/** The phone's end. It opens the socket again whenever that closes; what waited for an answer then fails. */
export function worldAt(url: string): Joinable {
  return {
    join(tell) {
      const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
      const links = new Set<number>()
      let unsent: string[] = []
      let nextId = 1
      let isScanning = false
      let hasLeft = false
      let socket: WebSocket

      function open() {
        socket = new WebSocket(url)
        socket.onopen = () => {
          if (isScanning) void ask('setScanning', true)
          for (const text of unsent) socket.send(text)
          unsent = []
        }
        socket.onmessage = ({ data }) => {
          const message = JSON.parse(String(data)) as Message
          if ('event' in message) return hear(message.event)
          const { id, value, error } = message
          const asked = waiting.get(id)
          waiting.delete(id)
          if (error) asked?.reject(new RadioError(error.code, error.message, error.att))
          else asked?.resolve(value)
        }
        socket.onclose = () => {
          for (const link of links) hear({ type: 'disconnected', link })
          for (const { reject } of waiting.values()) reject(new RadioError(201, 'The world is gone'))
          waiting.clear()
          unsent = []
          if (!hasLeft) setTimeout(open, RETRY_MS)
        }
      }

      function hear(event: WorldEvent) {
        if (event.type === 'disconnected') links.delete(event.link)
        tell(event)
      }

      function ask(call: Call, ...args: unknown[]) {
        const id = nextId++
        const text = JSON.stringify({ id, call, args } satisfies Request)
        if (socket.readyState === WebSocket.OPEN) socket.send(text)
        else unsent.push(text)
        return new Promise<unknown>((resolve, reject) => waiting.set(id, { resolve, reject }))
      }

      open()
      const port = Object.fromEntries(
        Object.keys(CALLS).map(call => [call, (...args: unknown[]) => ask(call as Call, ...args)]),
      ) as unknown as WorldPort
      return {
        ...port,
        setScanning: on => {
          isScanning = on
          return port.setScanning(on)
        },
        connect: async (address, mtu) => {
          const opened = await port.connect(address, mtu)
          links.add(opened.link)
          return opened
        },
        leave: async () => {
          hasLeft = true
          socket.close()
        },
      }
    },
  }
}
