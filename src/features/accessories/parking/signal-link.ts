import { suspendScan } from '@/ble/radio/scan-slot'
import type { Presign } from '@/ble/warm/presign'
import { hasWarmLink, keepWarm } from '@/ble/warm/warm-link'
import { dropWarm, prewarm, warmForTap } from '@/ble/warm/warm-up'

/** The command that the receiver learns, and who signs it. */
interface Signal {
  cmd: Uint8Array
  presign: Presign
}

/**
 * The link over which a pairing's signal goes out. It stays open, with the signal signed ahead: people have a hand at the
 * receiver when they tap.
 */
export class SignalLink {
  readonly #hubId: string
  readonly #onLost: () => void
  #signal?: Signal

  constructor(hubId: string, onLost: () => void) {
    this.#hubId = hubId
    this.#onLost = onLost
  }

  /** Answers whether it is open. */
  open(signal: Signal): Promise<boolean> {
    this.#signal = signal
    return this.#connect()
  }

  /** A link that was open before has something else signed, or nothing. */
  signAhead() {
    if (this.#signal) warmForTap(this.#hubId, this.#signal.presign, undefined, this.#signal.cmd)
  }

  keep(isTapAwaited: boolean) {
    if (!isTapAwaited || !this.#signal) keepWarm(this.#hubId)
    else if (hasWarmLink(this.#hubId)) this.signAhead()
    else void this.#connect({ directOnly: true })
  }

  close() {
    dropWarm()
  }

  async #connect(options?: { directOnly: boolean }) {
    const resumeScan = suspendScan()
    let isOpen = false
    isOpen = await prewarm(this.#hubId, {
      ...options,
      ...this.#signal,
      insists: true,
      onReleased: () => {
        resumeScan()
        // Some phones end every link after a while.
        if (isOpen) this.#onLost()
      },
    })
    return isOpen
  }
}
