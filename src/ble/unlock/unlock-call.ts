import type { SignContext } from '@/core/keys/unlock-key'
import { deadlineIn } from '@/lib/deadline'
import { safely } from '@/lib/safely'
import { PRE_WRITE_TIMEOUT_MS } from '@/protocol/actuator-guard'
import type { Allowlist } from '@/protocol/allowlist'
import type { DoorReading } from '@/protocol/door-value'
import type { VerdictCode } from '@/protocol/verdicts'
import type { BlePhase } from '../connect/connections'
import { type KnownFailure, ProximityError } from '../radio/proximity-error'
import { holdEnd, PRESENCE_MS } from './hold-end'

/** Who signs: the account's public key, 65 bytes, and its signature, 64 bytes. */
export type Signer = Pick<SignContext, 'publicKeyRaw' | 'sign'>

export interface BleUnlockOptions extends Signer {
  accountId?: number
  /** Without one the hub opens its main relay. */
  cmd?: Uint8Array
  /** A list that the hub should hold before it gets the command. */
  allowlist?: Allowlist
  /** Verdicts besides "accepted" that mean success for this command. */
  softCodes?: readonly VerdictCode[]
  /** Told where the hub's sensor sees the door, before the command goes out. */
  onDoor?: (reading: DoorReading) => void
  /** Asked right before every write; false, or a failure, refuses it. */
  authorize?: () => boolean
  /** After an accepted command the connection stays open as the warm link. */
  keepLink?: boolean
  /** Asked once for a list that holds the account's key, when the hub doesn't know it. */
  refreshAllowlist?: (verdict: VerdictCode) => Promise<Allowlist | undefined>
  /** Asked once for the signer that belongs to that list. */
  refreshSigner?: () => Promise<SignContext>
  onPhase?: (phase: BlePhase) => void
  onTiming?: (timing: UnlockTiming) => void
  signal?: AbortSignal
}

/** Milliseconds of a successful unlock. */
export interface UnlockTiming extends WriteTiming {
  /** The accepted command went over the warm link. */
  warm: boolean
  connectMs: number
  /** What the write took beyond a plain read: the hub checks the signature before it acknowledges. */
  verifyMs: number
  totalMs: number
}

export interface WriteTiming {
  writeMs: number
  resultMs: number
}

/** One hold from the app's side: what is asked for, how far it got, and whether it may still write. */
export class UnlockCall {
  /** A command may have reached the hub. From then on no lost link makes the call start again. */
  hasWritten = false
  /** The hub was to get its key list. Where a link breaks over that, the next one is for the door first. */
  hasCarriedList = false
  timing?: WriteTiming
  /** The hub's last answer. */
  verdict?: VerdictCode
  /** Closes the link in use, whatever runs over it. */
  closeLink?: () => void
  /** Rejects when the caller gives up, or has waited too long for the first write. */
  readonly givenUp: Promise<never>

  readonly #end = new AbortController()
  /** Aborted when the caller has given up. */
  readonly signal = this.#end.signal
  /** Ends the call with a failure: nothing is written any more. */
  giveUp = (_: unknown) => {}

  /** Whether the hold is so old that only the person may try again. */
  readonly isLongAgo = deadlineIn(PRESENCE_MS)

  #isLive = true
  #phase?: BlePhase
  readonly #isOver = holdEnd()
  readonly #budget = setTimeout(() => this.#runOut(), PRE_WRITE_TIMEOUT_MS)

  constructor(readonly options: BleUnlockOptions) {
    this.givenUp = new Promise((_, reject) => {
      this.giveUp = error => {
        this.#isLive = false
        this.closeLink?.()
        this.#end.abort()
        reject(error)
      }
    })
    options.signal?.addEventListener('abort', this.#cancel)
  }

  /** False once the caller has its answer. From then on nothing is written, kept or told. */
  get isLive() {
    return this.#isLive
  }

  get keepsLink() {
    return this.#isLive && this.options.keepLink === true
  }

  finish() {
    this.#isLive = false
    clearTimeout(this.#budget)
    this.options.signal?.removeEventListener('abort', this.#cancel)
  }

  tell = (phase: BlePhase) => {
    if (!this.#isLive || phase === this.#phase) return
    this.#phase = phase
    safely(() => this.options.onPhase?.(phase))
  }

  /** Throws when the command must not go out. The write has to follow at once. */
  allowWrite() {
    if (this.#isOver()) this.#runOut()
    if (!this.#isLive || !this.#isAuthorized()) throw rejected('rejected-auth')
    clearTimeout(this.#budget)
    this.hasWritten = true
  }

  #runOut() {
    this.giveUp(new ProximityError('failed', 'pre-write budget exceeded'))
  }

  #isAuthorized() {
    try {
      return this.options.authorize?.() ?? true
    } catch {
      return false
    }
  }

  #cancel = () =>
    this.giveUp(
      this.hasWritten
        ? new ProximityError('failed', CANCELLED, undefined, 'unknown')
        : new ProximityError('cancelled', CANCELLED),
    )
}

export const CANCELLED = 'unlock cancelled'

export const rejected = (message: KnownFailure) =>
  new ProximityError('failed', message, undefined, 'rejected')
