import type { NativeModule } from '@/platform/contract'
import type { Shelf } from './device'

/** An unlock that a widget or a tag made while the app wasn't looking. */
export interface PendingUnlock {
  id: string
  canonicalId: string
  at: number
  parking: boolean
}

const SHELF_KEY = 'native-unlock'

const EMPTY = {
  credentialKey: null as string | null,
  leaseEnd: 0,
  /** The six values that name the door of the widget. */
  primaryTarget: null as unknown[] | null,
  doors: null as string | null,
  widget: null as string | null,
  pending: [] as PendingUnlock[],
}

/** What the app has handed to its native part, which keeps it when the app ends. */
export class NativeUnlock {
  readonly #shelf: Shelf
  /** How many widgets stand on the home screen. */
  widgets = 0

  constructor(shelf: Shelf) {
    this.#shelf = shelf
  }

  get kept(): Readonly<typeof EMPTY> {
    return { ...EMPTY, ...JSON.parse(this.#shelf.getItem(SHELF_KEY) ?? '{}') }
  }

  keep(change: Partial<typeof EMPTY>) {
    this.#shelf.setItem(SHELF_KEY, JSON.stringify({ ...this.kept, ...change }))
  }

  /** The operations as the app finds them. */
  readonly module: NativeModule = {
    setCredentialKey: (credentialKey: string) => this.keep({ credentialKey }),
    clearAccountState: () => this.keep({ ...EMPTY, pending: this.kept.pending }),
    setPrimaryTarget: (...primaryTarget: unknown[]) => this.keep({ primaryTarget }),
    clearPrimaryTarget: () => this.keep({ primaryTarget: null }),
    setUnlockLease: (leaseEnd: number) => this.keep({ leaseEnd }),
    isLeaseFresh: () => Date.now() < this.kept.leaseEnd,
    setDoors: (doors: string | null) => this.keep({ doors }),
    setWidgetState: (widget: string | null) => this.keep({ widget }),
    drainPendingUnlocks: () => this.kept.pending,
    ackPendingUnlocks: (ids: string[]) =>
      this.keep({ pending: this.kept.pending.filter(({ id }) => !ids.includes(id)) }),
    placedWidgetCount: () => this.widgets,
    requestPinWidget: () => {
      this.widgets++
      return true
    },
  }
}
