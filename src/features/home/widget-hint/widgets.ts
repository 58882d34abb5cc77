import type { WidgetKind } from '@/settings/settings-store'

/** A widget that the phone's home screen can hold; its size is counted in places for app icons. */
export interface Widget {
  kind: WidgetKind
  columns: number
  rows: number
}

/** The first is the one to recommend. */
export const WIDGETS: Widget[] = [
  { kind: 'pair', columns: 4, rows: 2 },
  { kind: 'tile', columns: 2, rows: 2 },
  { kind: 'house', columns: 4, rows: 3 },
  { kind: 'dial', columns: 1, rows: 1 },
]
