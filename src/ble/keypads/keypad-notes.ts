import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'

/** What the phone remembers of a keypad. */
export interface KeypadNotes {
  /** The radio address where it was last seen. */
  nativeId?: string
  /** Whether its clock was right when it was last asked. */
  clockOk?: boolean
}

/** By keypad id. */
const stored = savedRecord('ble_keypads', saved =>
  isRecord(saved) ? (saved as Record<string, KeypadNotes | undefined>) : undefined,
)

export async function keypadNotes(keypadId: string): Promise<KeypadNotes> {
  const all = await stored.read().catch(() => undefined)
  return all?.[keypadId.toUpperCase()] ?? {}
}

/** What can't be stored is found out anew. */
export function noteKeypad(keypadId: string, notes: KeypadNotes): void {
  const id = keypadId.toUpperCase()
  stored
    .update(all => {
      const known = all?.[id]
      const next = { ...known, ...notes }
      const isNews = next.nativeId !== known?.nativeId || next.clockOk !== known?.clockOk
      return isNews ? { ...all, [id]: next } : all
    })
    .catch(() => {})
}
