import { type Home, hands as homeHands } from './home.ts'
import * as door from './hub/door.ts'
import * as network from './hub/network.ts'
import type { Surroundings } from './phone/device.ts'
import { LINK_TIMES } from './radio.ts'
import { serverHands } from './server/subjects.ts'

const PULSES_SHOWN = 5

/**
 * What a person at the page beside the phone, or a journey in another process, can see and do in a world. Each subject
 * brings its own.
 */
export const hands = {
  look: ({ world, server }: Home) => ({
    sms: server.sms,
    people: server.records.accounts.map(({ first_name, last_name, is_tester, phone, password }) => ({
      name: [first_name, last_name, is_tester && '(tester: may use tags)'].filter(Boolean).join(' '),
      phone,
      password,
    })),
    houses: server.records.houses.map(({ name }) => name),
    serverOffline: server.offline,
    radio: { wavers: world.radio.waverDb > 0, isSlow: world.radio.times !== LINK_TIMES.none },
    hubs: [...world.hubs.values()].map(hub => ({
      id: hub.id,
      name: server.records.devices.find(({ device_id }) => device_id === hub.id)?.name ?? hub.name,
      firmware: hub.firmware,
      rssi: hub.rssi,
      online: hub.isOnline,
      door: hub.door.state,
      sensorSilent: hub.door.silentMs !== null,
      pulses: hub.pulses.slice(-PULSES_SHOWN),
    })),
  }),

  pressBack: ({ world }: Home) => world.tellPhones({ type: 'back' }),
  setPhone: ({ world }: Home, change: Partial<Surroundings>) =>
    world.tellPhones({ type: 'surroundings', change }),

  /** Connections and requests take as long as over a real radio; else they take no time. */
  setRealisticRadio: ({ world }: Home, realistic: boolean) => {
    world.radio.times = realistic ? LINK_TIMES.realistic : LINK_TIMES.none
  },
  /** Signals go up and down, as they do in a building. */
  setWavering: ({ world }: Home, wavers: boolean) => {
    world.radio.waverDb = wavers ? 6 : 0
  },
  /** As strong as the phone hears it; null puts it out of reach. */
  moveHub: ({ world }: Home, id: string, rssi: number | null) => {
    world.hub(id).rssi = rssi
  },
  ...homeHands,
  ...door.hands,
  ...network.hands,
  ...serverHands,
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
