/*
 * Adds ready-made houses, hubs, receivers and events to a simulated server's records, one named
 * scene at a time. The scenes change the records they are given in place and most build on addHub,
 * which finds or makes the owner's home, numbers the doors and hands out the grants. A hub's own
 * fields win over what addHub works out, which is how a scene puts a hub in another house or
 * backdates a grant. The busy day invents no hubs: it spreads events over the doors that are there
 * already, so it comes after the scenes whose doors it should use.
 */
import { worldTime } from '../clock.ts'
import { type Account, newAccount } from './accounts.ts'
import { newAutoClose } from './auto-close.ts'
import { type Device, type Endpoint, newDevice, newEndpoint, newGrant, ownerGrant } from './devices.ts'
import type { House } from './houses.ts'
import { newReceiver } from './parking.ts'
import { nextId } from './records.ts'
import type { Records } from './subjects.ts'

/**
 * With 300 events a day, one falls every 288,000 ms, or 4 minutes 48 seconds.
 */
const DAY = 86_400_000
const EVENTS_A_DAY = 300

/**
 * Kind and action must be given. An id given here has no effect, since addHub numbers doors
 * itself.
 */
type Door = Pick<Endpoint, 'kind' | 'action'> & Partial<Endpoint>
/**
 * Doors are the short form, from which addHub makes endpoints. A scene that needs ids of its own
 * passes whole endpoints instead.
 */
type NewHub = Pick<Device, 'name'> & Partial<Device> & { doors?: Door[] }

/** Where somebody lives. Who has no house yet gets one. */
const homeOf = (records: Records, owner: Account) =>
  records.houses.find(({ members }) =>
    members.some(({ account, role }) => account === owner.id && role !== 'guest'),
  ) ?? addHouse(records, owner, 'Home')

/** A hub of somebody's, which those who live with them may use, too. */
function addHub(records: Records, owner: Account, { doors = [], ...hub }: NewHub) {
  const id = nextId(records.devices)
  // This may add a house called Home as a side effect. A scene that wants another first house must
  // therefore add it before its hubs.
  const home = homeOf(records, owner)
  const others = home.members.filter(({ account, role }) => account !== owner.id && role !== 'guest')
  // Hub 4 gets device_id 70040c94 and its doors the ids 41, 42 and so on, by their place in the
  // list and not by their action. Door ids of neighbouring hubs stay apart up to ten doors each:
  // 41 to 50, then 51. The hub's own fields are spread last, so a given id, house, endpoints or
  // grants replaces the one worked out here.
  const device = newDevice({
    id,
    device_id: (0x70000000 + id * 0x10325).toString(16),
    house: home.id,
    endpoints: doors.map((door, i) => newEndpoint({ ...door, id: id * 10 + i + 1 })),
    grants: [
      ownerGrant(owner.id),
      ...others.map(({ account }) => newGrant(account, { granted_by: owner.id })),
    ],
    ...hub,
  })
  records.devices.push(device)
  return device
}

/**
 * The owner is entered as a member at once, because homeOf finds a home by its members. Names are
 * not compared, so a scene that is asked for twice leaves two houses of the same name.
 */
function addHouse(records: Records, owner: Account, name: string, address = ''): House {
  const members: House['members'] = [{ account: owner.id, role: 'owner', can_invite_members: true }]
  const house = { id: nextId(records.houses), name, address, members }
  records.houses.push(house)
  return house
}

/**
 * Spread into a hub that should have a Wi-Fi network; the others keep what newDevice gives them.
 */
const ONLINE = { wifi_ssid: 'Yas-Home' }

/**
 * The picture travels inside the URL, so showing it takes no further request. It has to be
 * encoded: a bare # in a colour would start the URL's fragment and cut the picture off.
 */
const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 240">
    <rect width="320" height="240" fill="#b9a68c"/><rect y="196" width="320" height="44" fill="#77706a"/>
    <rect x="104" y="28" width="112" height="170" fill="#e8e2d6"/><rect x="112" y="36" width="96" height="162" fill="#2f5d50"/>
    <path d="M122 48h32v58h-32zM166 48h32v58h-32zM122 118h32v66h-32zM166 118h32v66h-32z" fill="#24483e"/>
    <circle cx="200" cy="122" r="5" fill="#d8b45a"/><path d="M52 198c-18-52 30-66 22-108 28 34 20 74 4 108z" fill="#5e7d4a"/>
  </svg>`,
)}`

/** What somebody's home can have more of, when a test or a person at the page beside the phone asks for it. */
export const SCENES = {
  'older hubs'(records: Records, owner: Account) {
    // They have numbers of their own, so they can come once.
    if (records.devices.some(({ id }) => id === 1)) return
    // Predates doors of its own: the app makes its main door up.
    const storeroom = { id: 1, device_id: '10a4c0de', name: 'Storeroom', ble_fw_version: 0 }
    addHub(records, owner, { ...storeroom, config_data: { doorPulseMs: 800 } })
    // Endpoints are passed whole here and replace the empty list that addHub makes when it gets no
    // doors. Id 21 still follows its rule of ten times the hub plus the door's place.
    addHub(records, owner, {
      id: 2,
      device_id: '20b7e012',
      name: 'Back door',
      ble_fw_version: 12,
      endpoints: [newEndpoint({ id: 21, kind: 'entrance', action: 0, label: 'Back door' })],
    })
    // The door's own action is also that of its open button; stop and close have actions of their
    // own.
    const shutter = newEndpoint({
      id: 31,
      kind: 'parking',
      action: 1,
      place: 'shop',
      config: { pulseMs: 500 },
      buttons: [
        { action: 1, role: 'open' },
        { action: 2, role: 'stop' },
        { action: 3, role: 'close' },
      ],
      style: { type: 'shutter' },
    })
    const shop = { id: 3, device_id: '30c4d819', name: 'Shop', ble_fw_version: 19 }
    addHub(records, owner, { ...shop, endpoints: [shutter] })
  },

  /** It came online by itself, and nobody has given it a name or a door. */
  'hub that registered itself'(records: Records, owner: Account) {
    // The name contains the device_id, which addHub works out, so it can only be set afterwards.
    // addHub returns the very object that it stored, so the change reaches the records.
    const hub = addHub(records, owner, { ...ONLINE, name: '' })
    hub.name = `Device ${hub.device_id}`
  },

  /** The app makes its main door up, and it can press remote buttons, too. */
  'hub without stored doors'(records: Records, owner: Account) {
    addHub(records, owner, { name: 'Warehouse', ble_fw_version: 12 })
  },

  /** One hub each of the firmwares that learnt something new. */
  'more firmwares'(records: Records, owner: Account) {
    // Spreading false adds no fields, so the hubs marked false simply go without a network.
    for (const [name, ble_fw_version, online] of [
      ['Cellar', 4, false],
      ['Roof', 10, false],
      ['Side door', 20, true],
      ['Office', 25, true],
      ['Workshop', 37, true],
    ] as const)
      addHub(records, owner, {
        name,
        ble_fw_version,
        doors: [{ kind: 'entrance', action: 0, label: name }],
        ...(online && ONLINE),
      })
  },

  car(records: Records, owner: Account) {
    // Actions need not follow one another: the second door has action 12, yet its id ends in 2 if
    // the hub's number is, say, 4 (42).
    addHub(records, owner, {
      name: 'Car',
      doors: [
        { kind: 'car', action: 0, config: { pulseMs: 700 } },
        { kind: 'car', action: 12, label: 'Old car', config: { rf: { unlock: 'a1b2c3', lock: 'a1b2c4' } } },
      ],
    })
  },

  'gate that closes by itself'(records: Records, owner: Account) {
    const gate = addHub(records, owner, {
      ...ONLINE,
      name: 'Gate',
      doors: [
        {
          kind: 'parking',
          action: 1,
          label: 'Gate',
          config: { pulseMs: 500 },
          buttons: [
            { action: 1, role: 'open' },
            { action: 2, role: 'stop' },
            { action: 3, role: 'close' },
          ],
          style: { type: 'sliding', side: 'left' },
          auto_close: newAutoClose({ enabled: true, secs: 60 }),
        },
      ],
    })
    // The sensor is set after the hub is made, because the door has no id before that. There is
    // one door, so the first is the gate.
    gate.sensor_endpoint = gate.endpoints[0]!.id
  },

  'two models of receivers'(records: Records) {
    // Receivers belong to nobody here, so no owner is needed. Each run adds both again, with the
    // same slugs.
    records.receivers.push(
      newReceiver({ slug: 'simulated-a', model_name: 'Simulated A2' }),
      newReceiver({ slug: 'simulated-b', model_name: 'Simulated B4', indicator_x: null }),
    )
  },

  'air conditioner'(records: Records, owner: Account) {
    const doors: Door[] = [{ kind: 'ac', action: 0 }]
    addHub(records, owner, { ...ONLINE, name: 'Air conditioner', doors })
  },

  'door with a photo'(records: Records, owner: Account) {
    const doors: Door[] = [{ kind: 'entrance', action: 0, label: 'Green door', image_url: PHOTO }]
    addHub(records, owner, { ...ONLINE, name: 'Green door', doors })
  },

  /** People of their own, whose hubs are heard through the wall. */
  neighbours(records: Records) {
    const created_at = new Date(worldTime() - 30 * DAY).toISOString()
    // The house comes before the hubs, so that homeOf finds it for both of them and does not make
    // another one.
    const mina = newAccount({ records }, { phone: '989121110077', first_name: 'Mina' })
    addHouse(records, mina, 'Sarv Alley')
    // The grants are given whole to carry the earlier date, and so replace the ones that addHub
    // would make.
    for (const name of ['Next door', 'Across the street'])
      addHub(records, mina, {
        name,
        doors: [{ kind: 'entrance', action: 0, label: name }],
        grants: [ownerGrant(mina.id, { created_at })],
      })
  },

  'second house'(records: Records, owner: Account) {
    // Naming the house is what puts the hub there: homeOf takes the first match, which for an
    // owner with an earlier home is that one.
    const villa = addHouse(records, owner, 'Villa', 'Damavand')
    const doors: Door[] = [{ kind: 'entrance', action: 0, label: 'Villa' }]
    addHub(records, owner, { ...ONLINE, name: 'Villa', house: villa.id, doors })
  },

  'house with twelve doors'(records: Records, owner: Account) {
    const tower = addHouse(records, owner, 'Narges Tower', '4 Narges Street, Tehran')
    // Four hubs of three doors each make the twelve.
    for (const part of ['North', 'East', 'South', 'West'])
      addHub(records, owner, {
        ...ONLINE,
        name: `${part} side`,
        house: tower.id,
        doors: [
          { kind: 'entrance', action: 0, label: `${part} door` },
          { kind: 'parking', action: 1, label: `${part} garage` },
          { kind: 'parking', action: 2, label: `${part} barrier`, style: { type: 'barrier', side: 'left' } },
        ],
      })
  },

  'busy day'(records: Records) {
    const now = worldTime()
    // Only doors that people pass through count; cars, air conditioners and sensors are left out.
    // At least one must exist, since pick has nothing to return from an empty list.
    const doors = records.devices.flatMap(device =>
      device.endpoints
        .filter(({ kind }) => kind === 'entrance' || kind === 'parking')
        .map(({ id, kind }) => ({ device, endpoint: id, isGarage: kind === 'parking' })),
    )
    for (let i = 0; i < EVENTS_A_DAY; i++) {
      const { device, endpoint, isGarage } = pick(doors, i)
      const right = isGarage ? 'can_control_garage' : 'can_control_door'
      // An event is put down to somebody whose grant allows that kind of door, so each door picked
      // needs at least one such grant.
      const people = device.grants.filter(grant => grant[right])
      // The steps of 1, 3 and 7 keep door, happening and person from moving in lockstep. For i = 1
      // and a door, 3 × 0.618034 leaves 0.854, which times ten happenings gives index 8: opened by
      // hand.
      const happened = pick(isGarage ? AT_A_GARAGE : AT_A_DOOR, i * 3)
      // The type and byPerson are taken out here, so that only the remaining details end up in
      // event_data.
      const { event_type, byPerson = true, ...event_data } = happened
      // Times run backwards from now: the first event is 4 minutes 48 seconds old, the last
      // exactly a day.
      records.events.push({
        id: nextId(records.events),
        event_type,
        event_data: { ...event_data, ...(isGarage && { target: 'garage' }) },
        account: byPerson ? pick(people, i * 7).account : null,
        created_at: new Date(now - ((i + 1) * DAY) / EVENTS_A_DAY).toISOString(),
        device: device.id,
        endpoint,
        house: null,
      })
    }
  },
}

/** Goes through a list in an order that nobody sees through, the same each time. */
const pick = <T>(list: T[], i: number) => list[Math.floor(((i * 0.618034) % 1) * list.length)]!

/**
 * Further fields are free and go into the event as they are. Without byPerson, a person is taken
 * to have done it.
 */
interface Happening extends Record<string, unknown> {
  event_type: string
  byPerson?: boolean
}

/**
 * A method listed more often comes up more often: ble is three of the six. These lists may stand
 * below the scenes because they are read only when a scene runs.
 */
const OPENINGS: Happening[] = ['remote', 'ble', 'proximity', 'ble', 'remote', 'ble'].map(method => ({
  event_type: 'door_unlock',
  method,
}))
/**
 * Six of these ten are plain openings, so the rarer happenings stay rare. Those with byPerson
 * false are stored with no account.
 */
const AT_A_DOOR: Happening[] = [
  ...OPENINGS,
  { event_type: 'door_unlock', byPerson: false, method: 'keypad', code_label: 'Cleaner' },
  { event_type: 'keypad_attempt', byPerson: false, outcome: 'wrong', digits: '1234' },
  { event_type: 'door_manual', byPerson: false, open: true },
  { event_type: 'unlock_failed', reason: 'not_found' },
]
const AT_A_GARAGE: Happening[] = [
  ...OPENINGS,
  { event_type: 'door_unlock', byPerson: false, method: 'auto_close', closed_confirmed: true },
  { event_type: 'auto_close_missed', byPerson: false, reason: 'still_open' },
]

/**
 * Taken from the keys, so a new scene is a valid name without being listed again.
 */
export type Scene = keyof typeof SCENES
