/** What a hand does to a thing: a button, a switch, a field, or a choice `from` some. */
export type Control =
  | { label: string; use(): void }
  | { label: string; value: boolean; use(on: boolean): void }
  | { label: string; value: string; from?: readonly string[]; use(text: string): void }

/** One line of a thing at the page beside the phone. */
export interface Row {
  name: string
  says?: string
  controls?: Control[]
}

/** Something in the world beside the phones. The page beside the phone shows each as a line that opens to its rows. */
export interface Thing {
  readonly id: string
  readonly name: string
  rows(): Row[]
  /** What it did last; its lamp is lit meanwhile. */
  readonly lastAct?: { what: string; at: number; ms: number } | undefined
}

/** Uses a control as a hand would: `useControl(hub.rows(), 'Wi-Fi', 'Online', false)`. */
export function useControl(rows: Row[], name: string, label: string, value?: unknown) {
  const controls = rows.filter(row => row.name === name).flatMap(row => row.controls ?? [])
  const control = controls.find(control => control.label === label)
  if (!control) throw new Error(`No "${label}" at "${name}"; there is ${JSON.stringify(rows)}`)
  const use = control.use as (value: unknown) => void
  use(value)
}
