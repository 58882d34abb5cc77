/*
 * Joins the modules of all subjects into one list and derives from it what the server keeps and
 * what tests can do. The values and their types come from the same object, so adding a module
 * there extends both. Records are made anew on each call, while the hands are put together once,
 * on loading.
 */
import * as accounts from './accounts.ts'
import * as alarms from './alarms.ts'
import * as appVersion from './app-version.ts'
import * as autoClose from './auto-close.ts'
import * as bench from './bench.ts'
import * as broker from './broker.ts'
import * as claims from './claims.ts'
import * as control from './control.ts'
import * as deletion from './deletion.ts'
import * as deviceSettings from './device-settings.ts'
import * as devices from './devices.ts'
import * as doors from './doors.ts'
import * as endpoints from './endpoints.ts'
import * as events from './events.ts'
import * as firmware from './firmware.ts'
import * as grants from './grants.ts'
import * as houses from './houses.ts'
import * as installer from './installer.ts'
import * as invites from './invites.ts'
import * as keypadCodes from './keypad-codes.ts'
import * as keypadRecords from './keypad-records.ts'
import * as keypads from './keypads.ts'
import * as keys from './keys.ts'
import * as lists from './lists.ts'
import * as ownKey from './own-key.ts'
import * as parking from './parking.ts'
import * as peopleNotes from './people-notes.ts'
import * as push from './push.ts'
import * as radioCodes from './radio-codes.ts'
import * as reports from './reports.ts'
import * as sensors from './sensors.ts'
import type { Subject } from './subject.ts'
import * as traffic from './traffic.ts'
import * as versions from './versions.ts'

/** Everything that the server deals with. Requests are matched in this order. */
const subjects = {
  traffic,
  appVersion,
  accounts,
  deletion,
  installer,
  houses,
  invites,
  grants,
  peopleNotes,
  push,
  keys,
  events,
  firmware,
  claims,
  bench,
  devices,
  deviceSettings,
  broker,
  radioCodes,
  doors,
  alarms,
  endpoints,
  sensors,
  autoClose,
  parking,
  ownKey,
  versions,
  lists,
  keypadRecords,
  keypads,
  keypadCodes,
  control,
  reports,
}

type Subjects = (typeof subjects)[keyof typeof subjects]
/**
 * Turns a union into an intersection, { a } | { b } into { a } & { b }: a type inferred from the
 * parameters of several functions must suit them all.
 */
type Both<Union> = (Union extends unknown ? (one: Union) => void : never) extends (all: infer All) => void
  ? All
  : never

/** What the server keeps: the records of every subject. */
export type Records = Both<Subjects extends infer S ? (S extends { records(): infer R } ? R : never) : never>
/**
 * Modules without hands become never, which vanishes from the union.
 */
export type ServerHands = Both<Subjects extends infer S ? (S extends { hands: infer H } ? H : never) : never>

/**
 * Object.values keeps the order in which the subjects are written, on which the matching of
 * requests depends.
 */
export const SUBJECTS: Subject[] = Object.values(subjects)
/**
 * A subject without records gives undefined, which Object.assign skips. If two used the same key,
 * the later would win.
 */
export const newRecords = () => Object.assign({}, ...SUBJECTS.map(subject => subject.records?.())) as Records
export const serverHands = Object.assign({}, ...SUBJECTS.map(subject => subject.hands)) as ServerHands
