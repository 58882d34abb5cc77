import { type Home, hands as homeHands, outputsOf } from './home.ts'
import type { Surroundings } from './phone/surroundings.ts'
import { Peripheral } from './radio.ts'
import { SCENES, type Scene } from './server/scenes.ts'
import { serverHands } from './server/subjects.ts'
import { useControl } from './thing.ts'
import { UNPACK } from './unpack.ts'

/**
 * What a person at the page beside the phone, or a journey in another process, can see and do in a world. The subjects of
 * the server bring their own.
 */
export const hands = {
  look: ({ world, server }: Home) => ({
    sms: server.sms,
    people: server.records.accounts.map(({ first_name, last_name, is_tester, phone, password }) => ({
      name: [first_name, last_name, is_tester && '(tester: may use tags)'].filter(Boolean).join(' '),
      phone,
      password,
    })),
    installerPin: server.records.installer.pin,
    things: [...world.things.values()].map(thing => {
      const device = server.records.devices.find(({ device_id }) => device_id === thing.id)
      return {
        id: thing.id,
        name: device?.name ?? thing.name,
        /** Left out by a thing without a radio. */
        rssi: thing instanceof Peripheral ? thing.rssi : undefined,
        lastAct: thing.lastAct,
        rows: [...(device ? [outputsOf(device)] : []), ...thing.rows()],
      }
    }),
    world: world.rows(),
  }),

  /** What can be brought into a world. */
  offers: () => ({ things: Object.keys(UNPACK), scenes: Object.keys(SCENES) }),
  bring(home: Home, what: string, person?: number) {
    if (Object.hasOwn(SCENES, what)) homeHands.addScene(home, what as Scene, person)
    return UNPACK[what]?.(home).id
  },

  /** Uses a control that the page beside the phone shows: `use('40d3e521', 'Wi-Fi', 'Online', false)`. */
  use: ({ world }: Home, thing: string, row: string, label: string, value?: boolean | string) =>
    useControl((thing === 'world' ? world : thingOf(world, thing)).rows(), row, label, value),

  /** As strong as the phone hears it; null puts it out of reach. */
  move: ({ world }: Home, thing: string, rssi: number | null) => {
    const peripheral = thingOf(world, thing)
    if (peripheral instanceof Peripheral) peripheral.rssi = rssi
  },
  /** Every movement of the hub's outputs. */
  pulses: ({ world }: Home, hub: string) => world.hub(hub).pulses,
  powerHub: ({ world }: Home, hub: string, on: boolean) => world.hub(hub).setPower(on),
  moveDoor: ({ world }: Home, hub: string, open: boolean) => world.hub(hub).setDoor({ open }),
  switchOnSensor: ({ world }: Home, hub: string) => world.hub(hub).sensor.switchOn(),
  silenceSensor: ({ world }: Home, hub: string, silent: boolean) => {
    world.hub(hub).sensor.isSilent = silent
  },

  pressBack: ({ world }: Home) => world.tellPhones({ type: 'back' }),
  setPhone: ({ world }: Home, change: Partial<Surroundings>) =>
    world.tellPhones({ type: 'surroundings', change }),
  ...homeHands,
  ...serverHands,
}

function thingOf(world: Home['world'], id: string) {
  const thing = world.things.get(id)
  if (!thing) throw new Error(`No ${id} in this world`)
  return thing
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
