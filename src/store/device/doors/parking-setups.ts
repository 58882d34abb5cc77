import { devicesAPI } from '@/core/api/devices'
import { useAuthStore } from '@/core/session/auth-store'
import { httpStatusOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { reportMistake } from '@/lib/report-mistake'
import { type SavedRecord, savedRecord } from '@/lib/saved-record'
import { createSerializer } from '@/lib/serializer'
import { parseTime } from '@/lib/time'
import { currentParkingTarget, isSameParkingTarget, type ParkingTarget } from '@/model/doors/parking-setup'
import type { ParkingSetupRecord } from '@/model/records/endpoint'
import { editModule } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'

/** A receiver that has learned its button, as long as the server may not know it. */
interface ParkingSetupEntry {
  target: ParkingTarget
  record: ParkingSetupRecord
}

export interface ParkingSetupActions {
  /** Keeps a pairing that its owner has confirmed, in place of an older one. Rejects when that isn't possible. */
  queueParkingSetup(target: ParkingTarget, record: ParkingSetupRecord): Promise<void>
  /** Tells the server of every pairing that is kept. Resolves when what came of it has been loaded; never fails. */
  flushParkingSetups(): Promise<void>
  /** The gate's pairing, while it is kept here. */
  pendingParkingSetup(target: ParkingTarget): Promise<ParkingSetupRecord | undefined>
}

/** The server knows better: somebody has lost the right to the gate, or it hangs on another button. */
const REFUSALS: (number | undefined)[] = [403, 409]

const journals = new Map<number, SavedRecord<ParkingSetupEntry[]>>()

/** One for each account. It outlives a sign-out: what was confirmed stays true. */
function journalOf(accountId: number) {
  const known = journals.get(accountId)
  if (known) return known
  const journal = savedRecord(`zemi-parking-setup:${accountId}`, stored =>
    Array.isArray(stored) ? stored.filter(entry => isEntry(entry, accountId)) : undefined,
  )
  journals.set(accountId, journal)
  return journal
}

function isEntry(entry: unknown, accountId: number): entry is ParkingSetupEntry {
  if (!isRecord(entry) || !isRecord(entry.target) || !isRecord(entry.record)) return false
  const { target, record } = entry
  return (
    target.accountId === accountId &&
    Number.isInteger(target.endpointId) &&
    Number.isInteger(target.mappingRevision) &&
    typeof target.canonicalId === 'string' &&
    record.method === 'user_test' &&
    record.action === target.action &&
    record.mappingRevision === target.mappingRevision &&
    typeof record.profileId === 'string' &&
    Number.isInteger(record.profileRevision) &&
    typeof record.confirmedAt === 'string' &&
    parseTime(record.confirmedAt) !== undefined
  )
}

const isSameDoor = (a: ParkingTarget, b: ParkingTarget) =>
  a.moduleId === b.moduleId && a.endpointId === b.endpointId

const signedInId = () => useAuthStore.getState().user?.id

const nextFlush = createSerializer()

/** Receivers that have learned a remote button of a hub: a result stays on the phone until the server has it. */
export const parkingSetups: Slice<object, ParkingSetupActions> = {
  initial: {},

  actions: (_set, get, store) => ({
    async queueParkingSetup(target, record) {
      const isCurrent = () => currentParkingTarget(target, signedInId(), get().modules) !== undefined
      const fits = record.action === target.action && record.mappingRevision === target.mappingRevision
      if (!fits || get().accessRefreshing || !isCurrent()) throw new Error(CHANGED)
      await journalOf(target.accountId).update((entries = []) => {
        if (!isCurrent()) throw new Error(CHANGED)
        return [...entries.filter(entry => !isSameDoor(entry.target, target)), { target, record }]
      })
    },

    flushParkingSetups: () => nextFlush(() => flush(store).catch(reportMistake)),

    async pendingParkingSetup(target) {
      const entries = await journalOf(target.accountId).read()
      return entries?.find(entry => isSameParkingTarget(entry.target, target))?.record
    },
  }),
}

const CHANGED = 'Setup target changed'

async function flush(store: DeviceStoreApi) {
  const { getState } = store
  const accountId = signedInId()
  if (accountId === undefined) return
  const journal = journalOf(accountId)
  const end = ({ target, record }: ParkingSetupEntry) =>
    journal.update(entries =>
      entries?.filter(
        entry => !isSameDoor(entry.target, target) || entry.record.confirmedAt !== record.confirmedAt,
      ),
    )

  let hasEnded = false
  for (const entry of (await journal.read()) ?? []) {
    const { modules, users, accessRefreshing } = getState()
    if (signedInId() !== accountId || accessRefreshing || modules.length === 0) break
    const { target, record } = entry
    const current = currentParkingTarget(target, accountId, modules)
    if (!current) {
      // The hubs that the phone remembers come without people, and may be older than the pairing.
      if (users.length > 0) await end(entry)
      continue
    }
    const answer = await devicesAPI
      .saveParkingSetup(current.module.deviceId, target.endpointId, record)
      .catch(error => (REFUSALS.includes(httpStatusOf(error)) ? 'refused' : 'lost'))
    if (answer === 'lost') continue
    await end(entry)
    hasEnded = true
    if (typeof answer === 'string' || !currentParkingTarget(target, signedInId(), getState().modules))
      continue
    const stored = answer.data.parking_setup ?? record
    editModule(store, target.moduleId, module => ({
      ...module,
      endpoints: module.endpoints.map(endpoint =>
        endpoint.endpointId === target.endpointId ? { ...endpoint, parkingSetup: stored } : endpoint,
      ),
    }))
  }
  // After a refusal it tells what has changed, and a load that began before would take a stored pairing back.
  if (hasEnded && signedInId() === accountId) await getState().reloadAfterChange()
}
