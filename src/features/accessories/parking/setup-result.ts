import { useAuthStore } from '@/core/session/auth-store'
import { parseTime } from '@/lib/time'
import type { ReceiverProfile } from '@/model/doors/parking-receivers'
import { currentParkingTarget, type ParkingTarget } from '@/model/doors/parking-setup'
import type { ParkingSetupRecord } from '@/model/records/endpoint'
import { loadEnds } from '@/store/device/load/load'
import { useStore } from '@/store/device-store'

/**
 * What the person has confirmed of a gate. It is kept until the page closes, whatever becomes of it, so that nobody has to
 * test the gate twice.
 */
export class SetupResult {
  readonly #target: ParkingTarget
  #record?: ParkingSetupRecord
  #keeping?: Promise<boolean>

  constructor(target: ParkingTarget) {
    this.#target = target
  }

  get isKnown() {
    return this.#record !== undefined
  }

  /** Finds one from before that the phone still has, and sends it on. */
  async restore(isWanted: () => boolean): Promise<boolean> {
    const record = await useStore.getState().pendingParkingSetup(this.#target)
    if (!record || !isWanted()) return false
    this.#record = record
    void useStore.getState().flushParkingSetups()
    return true
  }

  /** Answers whether the phone has it. Goes on for somebody who leaves the page: the gate did open. */
  confirm(profile: ReceiverProfile): Promise<boolean> {
    const { action, mappingRevision } = this.#target
    this.#record ??= {
      profileId: profile.id,
      profileRevision: profile.revision,
      action,
      mappingRevision,
      confirmedAt: new Date().toISOString(),
      method: 'user_test',
    }
    this.#keeping = this.#keep(this.#record)
    return this.#keeping
  }

  async #keep(record: ParkingSetupRecord) {
    try {
      await loadEnds(useStore)
      await useStore.getState().queueParkingSetup(this.#target, record)
    } catch {
      return false
    }
    void useStore.getState().flushParkingSetups()
    return true
  }

  /** Who has it now; nobody when the server has refused it. */
  async holder(): Promise<'server' | 'phone' | undefined> {
    await this.#keeping
    const { pendingParkingSetup } = useStore.getState()
    const pending = await pendingParkingSetup(this.#target).catch(() => undefined)
    const { modules } = useStore.getState()
    const gate = currentParkingTarget(this.#target, useAuthStore.getState().user?.id, modules)?.endpoint
    const stored = gate?.parkingSetup
    if (stored && parseTime(stored.confirmedAt) === parseTime(this.#record?.confirmedAt)) return 'server'
    return pending && 'phone'
  }
}
