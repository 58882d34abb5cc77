export const BUTTON_ROLES = ['open', 'close', 'stop', 'lock', 'unlock'] as const
export type ButtonRole = (typeof BUTTON_ROLES)[number]

/** One remote button of a gate. A gate with a single button has one entry of role "toggle". */
export interface DoorButton {
  /** The hub's remote button, 1 to 4. */
  action: number
  role: ButtonRole | 'toggle'
  label?: string
  icon?: string
}
