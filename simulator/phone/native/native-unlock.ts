import type { NativeModule } from '@/platform/contract'
import type { Phone } from '../device'
import { type HandedDoor, openHub } from './open-hub'

/** An unlock that a widget or a tag made while the app wasn't looking. */
interface PendingUnlock {
  id: string
  canonicalId: string
  at: number
  parking: boolean
}

export type WidgetKind = 'pair' | 'tile' | 'house' | 'dial'

/** A place to touch on a widget. */
export interface WidgetButton {
  id: string
  name: string
  /** What stands under the name: the door's state, or how the last touch went. */
  text: string
}

type PrimaryTarget = [
  hubId: string,
  name: string,
  action: string,
  isRtl: boolean,
  deviceId: string | null,
  staleLease: string | null,
]

interface Doors {
  parkingLabel: string
  noDoorMsg: string
  noGarageMsg: string
  locks: { id: string; deviceId: string | null; entry: boolean; parking: string | null }[]
}

type Labels = Record<string, string>

interface WidgetDoor extends HandedDoor {
  key: string
  kind: string
  name: string
  stateLabel: string
  stateExpiresAt: number
}

interface WidgetState {
  doors: WidgetDoor[]
  labels: Labels
}

interface TagTable {
  labels: Labels
  tags: (HandedDoor & { uid: string; parking: boolean; door: string })[]
}

const EMPTY = {
  credentialKey: null as string | null,
  leaseEnd: 0,
  primaryTarget: null as PrimaryTarget | null,
  doors: null as string | null,
  widget: null as string | null,
  tags: null as string | null,
  pending: [] as PendingUnlock[],
}

const SAID_MS = 4000

/** Once the app is closed, nobody hears of the door any more. */
const stateOf = ({ stateLabel, stateExpiresAt }: WidgetDoor, labels: Labels) =>
  stateExpiresAt > 0 && stateExpiresAt <= Date.now() ? (labels.unknown ?? '') : stateLabel

const parsed = <T>(json: string | null) => (json === null ? null : (JSON.parse(json) as T))

/**
 * Opens doors from widgets and tags, also with the app closed. It knows only what the app has handed to it, and signs
 * with the key that was named last.
 */
export class NativeUnlock {
  readonly #phone: Phone
  /** How the last touch of a button or tag went, until that has been read. */
  readonly #said: Labels = {}
  #isOpening = false
  #reading: { resolve(uid: string): void; reject(error: Error): void } | null = null

  constructor(phone: Phone) {
    this.#phone = phone
  }

  get kept(): Readonly<typeof EMPTY> {
    return { ...EMPTY, ...this.#phone.kept<Partial<typeof EMPTY>>('nativeUnlock') }
  }

  keep(change: Partial<typeof EMPTY>) {
    this.#phone.keep('nativeUnlock', { ...this.kept, ...change })
  }

  // ── On the home screen ────────────────────────────────────────────────────

  get widgets() {
    return this.#phone.kept<WidgetKind[]>('widgets') ?? []
  }

  placeWidget(kind: WidgetKind) {
    this.#phone.keep('widgets', [...this.widgets, kind])
  }

  buttons(kind: WidgetKind): WidgetButton[] {
    const { primaryTarget, doors, widget } = this.kept
    const say = (id: string, name: string, text: string) => ({ id, name, text: this.#said[id] ?? text })
    if (kind === 'tile' || kind === 'house') {
      const { doors: all, labels } = parsed<WidgetState>(widget) ?? { doors: [], labels: {} }
      return (kind === 'tile' ? all.slice(0, 1) : all).map(door =>
        say(door.key, door.name, stateOf(door, labels)),
      )
    }
    if (!primaryTarget) return []
    const [, name, action] = primaryTarget
    const door = say('door', name, action)
    return kind === 'dial' ? [door] : [door, say('garage', parsed<Doors>(doors)?.parkingLabel ?? '', action)]
  }

  /** A touch of a widget's button; ends when the attempt has. */
  async press(id: string) {
    const { primaryTarget, doors, widget } = this.kept
    const state = parsed<WidgetState>(widget)
    const labels = state?.labels ?? {}
    const door = state?.doors.find(({ key }) => key === id)
    if (door) return this.#open(id, labels, door, door.kind === 'parking')

    const handed = parsed<Doors>(doors)
    const lock = handed?.locks.find(known => known.id === primaryTarget?.[0])
    if (!handed || !lock) return
    const isGarage = id === 'garage'
    if (isGarage ? lock.parking === null : !lock.entry)
      return this.#say(id, isGarage ? handed.noGarageMsg : handed.noDoorMsg)
    await this.#open(id, labels, { ...lock, lockId: lock.id, cmd: isGarage ? lock.parking : null }, isGarage)
  }

  // ── Tags ──────────────────────────────────────────────────────────────────

  /** The phone is held to a tag; ends when the attempt has. */
  async touchTag(uid: string) {
    if (this.#phone.now.nfc !== 'on') return
    if (this.#reading) {
      this.#reading.resolve(uid)
      this.#reading = null
      return
    }
    const table = parsed<TagTable>(this.kept.tags)
    const tag = table?.tags.find(known => known.uid === uid.toUpperCase())
    if (!table || !tag || this.#phone.now.nfcLaunch === 'no') return
    await this.#open('tag', table.labels, tag, tag.parking)
  }

  /** Also when the app leaves the screen: the phone reads tags only for what is in front. */
  #cancelReading() {
    this.#reading?.reject(new Error('cancelled'))
    this.#reading = null
  }

  /** How the last touch of a tag went, for a moment. */
  get tagSays() {
    return this.#said.tag ?? ''
  }

  // ── Opening ───────────────────────────────────────────────────────────────

  async #open(touched: string, labels: Labels, door: HandedDoor, parking: boolean) {
    const { credentialKey, leaseEnd, primaryTarget } = this.kept
    if (!credentialKey) return
    if (Date.now() >= leaseEnd) return this.#say(touched, primaryTarget?.[5] ?? labels.failed)
    if (this.#isOpening) return this.#say(touched, labels.busy)
    this.#say(touched, labels.opening)
    const opening = await this.#attempt(credentialKey, door, parking)
    // What a widget calls "unknown" is the state of a door.
    const outcome = opening === 'unknown' ? (labels.uncertain ?? labels.unknown) : labels[opening]
    this.#say(touched, outcome ?? labels.failed)
  }

  async #attempt(keyName: string, door: HandedDoor, parking: boolean, timeoutMs?: number) {
    this.#isOpening = true
    const opening = await openHub(this.#phone, keyName, door, timeoutMs)
    this.#isOpening = false
    if (opening === 'opened') {
      const unlock = { id: crypto.randomUUID(), canonicalId: door.lockId, at: Date.now(), parking }
      this.keep({ pending: [...this.kept.pending, unlock] })
    }
    return opening
  }

  #say(touched: string, text = '') {
    this.#said[touched] = text
    setTimeout(() => {
      if (this.#said[touched] === text) delete this.#said[touched]
    }, SAID_MS)
  }

  // ── For the app ───────────────────────────────────────────────────────────

  /** The operations as the app finds them. */
  readonly module: NativeModule = {
    setCredentialKey: (credentialKey: string) => this.keep({ credentialKey }),
    clearAccountState: () => this.keep({ ...EMPTY, pending: this.kept.pending }),
    setPrimaryTarget: (...primaryTarget: PrimaryTarget) => this.keep({ primaryTarget }),
    clearPrimaryTarget: () => this.keep({ primaryTarget: null }),
    setUnlockLease: (leaseEnd: number) => this.keep({ leaseEnd }),
    isLeaseFresh: () => Date.now() < this.kept.leaseEnd,
    setDoors: (doors: string | null) => this.keep({ doors }),
    setWidgetState: (widget: string | null) => this.keep({ widget }),
    unlock: async (lockId: string, deviceId: string | null, cmd: string | null, timeoutMs: number) => {
      const { credentialKey } = this.kept
      if (!credentialKey) throw new Error('No key to sign with')
      return this.#attempt(credentialKey, { lockId, deviceId, cmd }, cmd !== null, timeoutMs)
    },
    drainPendingUnlocks: () => this.kept.pending,
    ackPendingUnlocks: (ids: string[]) =>
      this.keep({ pending: this.kept.pending.filter(({ id }) => !ids.includes(id)) }),

    placedWidgetCount: (kind: WidgetKind | null) =>
      this.widgets.filter(placed => kind === null || placed === kind).length,
    requestPinWidget: (kind: WidgetKind) => {
      if (this.#phone.now.answer === 'granted') this.placeWidget(kind)
      return true
    },

    nfcStatus: () => this.#phone.now.nfc,
    nfcOpenSettings: () => this.#phone.openSettings('nfc', { nfc: 'on' }),
    nfcLaunchAllowed: () => this.#phone.now.nfcLaunch,
    nfcOpenLaunchSetting: () => {
      this.#phone.openSettings('nfc launch', { nfcLaunch: 'yes' })
      return true
    },
    setNfcTags: (tags: string) => {
      this.keep({ tags })
      return true
    },
    nfcReadTag: () => {
      this.#cancelReading()
      if (this.#phone.now.nfc !== 'on') return Promise.reject(new Error(this.#phone.now.nfc))
      const { promise, resolve, reject } = Promise.withResolvers<string>()
      this.#reading = { resolve, reject }
      return promise.finally(this.#phone.watch('appState', () => this.#cancelReading()))
    },
    nfcCancel: () => this.#cancelReading(),
  }
}
