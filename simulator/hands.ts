import type { Home } from './home.ts'
import type { Surroundings } from './phone/device.ts'
import { LINK_TIMES } from './radio.ts'
import type { Fault } from './server/index.ts'

const PULSES_SHOWN = 5

/** What a person at the page beside the phone, or a journey in another process, can see and do in a world. */
export const hands = {
  look: ({ world, server }: Home) => ({
    sms: server.sms,
    people: server.records.accounts.map(({ first_name, last_name, phone, password }) => ({
      name: `${first_name} ${last_name}`.trim(),
      phone,
      password,
    })),
    serverOffline: server.offline,
    hubs: [...world.hubs.values()].map(hub => ({
      id: hub.id,
      name: server.records.devices.find(({ device_id }) => device_id === hub.id)?.name ?? hub.name,
      firmware: hub.firmware,
      rssi: hub.rssi,
      online: hub.isOnline,
      door: hub.door,
      pulses: hub.pulses.slice(-PULSES_SHOWN),
    })),
  }),

  // The phone
  pressBack: ({ world }: Home) => world.tellPhones({ type: 'back' }),
  setPhone: ({ world }: Home, change: Partial<Surroundings>) =>
    world.tellPhones({ type: 'surroundings', change }),

  /** Connections and requests take as long as over a real radio; else they take no time. */
  setRealisticRadio: ({ world }: Home, realistic: boolean) => {
    world.radio.times = realistic ? LINK_TIMES.realistic : LINK_TIMES.none
  },

  // The hubs
  /** As strong as the phone hears it; null puts it out of reach. */
  moveHub: (home: Home, id: string, rssi: number | null) => {
    hubOf(home, id).rssi = rssi
  },
  moveDoor: (home: Home, id: string, open: boolean) => hubOf(home, id).setDoor({ open }),
  connectHub: (home: Home, id: string, online: boolean) => {
    hubOf(home, id).network = online ? 3 : 2
  },

  // The server
  codeFor: ({ server }: Home, phone: string) => server.codeFor(phone),
  seen: ({ server }: Home, match: string) => server.seen(match),
  disturb: ({ server }: Home, match: string, fault: Fault, times?: number) =>
    server.disturb(match, fault, times),
  setServerOffline: ({ server }: Home, offline: boolean) => {
    server.offline = offline
  },
  expireTokens: ({ server }: Home) => server.expireTokens(),
  endSessions: ({ server }: Home) => server.endSessions(),
  setPolicy: ({ server }: Home, change: Partial<Home['server']['settings']['policy']>) => {
    Object.assign(server.settings.policy, change)
  },
}

function hubOf({ world }: Home, id: string) {
  const hub = world.hubs.get(id.toLowerCase())
  if (!hub) throw new Error(`No hub ${id} in this world`)
  return hub
}

type Hands = typeof hands
type Far<Hand> = Hand extends (home: Home, ...args: infer Args) => infer Result
  ? (...args: Args) => Promise<Result>
  : never

/**
 * The same hands for a world of another process:
 *
 *   const home = handsIn('http://localhost:4300/w/home')
 *   const code = await home.codeFor('989121234567')
 */
export const handsIn = (world: string) =>
  Object.fromEntries(
    Object.keys(hands).map(name => [
      name,
      async (...args: unknown[]) => {
        const answer = await fetch(`${world}/hands/${name}`, { method: 'POST', body: JSON.stringify(args) })
        if (!answer.ok) throw new Error(await answer.text())
        return answer.json()
      },
    ]),
  ) as { [Name in keyof Hands]: Far<Hands[Name]> }
