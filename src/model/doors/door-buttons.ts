import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { tr } from '@/i18n/lookup'
import { isRecord } from '@/lib/is-record'
import { textOf } from '@/lib/text-of'
import { type EndpointAction, isRemoteAction, type RemoteAction } from '@/protocol/commands'
import type { Endpoint } from '../records/endpoint'
import { type WordFamily, wordFamily } from './door-styles'

export const BUTTON_ROLES = ['open', 'close', 'stop', 'lock', 'unlock'] as const
export type ButtonRole = (typeof BUTTON_ROLES)[number]

export const BUTTON_LABEL_MAX = 40

/** One remote button of a gate. A gate with a single button has at most one entry, of role "toggle". */
export interface DoorButton {
  /** The hub's remote button, 1 to 4. */
  action: RemoteAction
  role: ButtonRole | 'toggle'
  label?: string
  icon?: string
}

/** What the door editor holds for one remote button. */
export interface ButtonChoice {
  role?: ButtonRole
  label: string
  icon?: string
}

type Door = Pick<Endpoint, 'kind' | 'place' | 'style' | 'action' | 'buttons'>

const TILE_ORDER: ButtonRole[] = ['open', 'unlock', 'stop', 'close', 'lock']

const ICONS = {
  up: ['arrow-up', 'chevron-up', 'caret-up', 'arrow-up-circle'],
  down: ['arrow-down', 'chevron-down', 'caret-down', 'arrow-down-circle'],
  unlock: ['lock-open', 'lock-open-outline', 'key', 'log-in'],
  lock: ['lock-closed', 'lock-closed-outline', 'shield-checkmark', 'key'],
  stop: ['stop', 'pause', 'hand-left', 'stop-circle'],
  open: ['enter', 'resize', 'arrow-forward', 'log-in'],
  close: ['exit', 'contract', 'arrow-back', 'log-out'],
} as const

/** How each family of doors says and draws opening, closing and the one button that does both. */
const WORDS = {
  updown: {
    open: { key: 'buttons.role.up', icons: ICONS.up },
    close: { key: 'buttons.role.down', icons: ICONS.down },
    toggle: { key: 'buttons.toggleShutter', icons: ['swap-vertical', 'sync', 'power'] },
  },
  openclose: {
    open: { key: 'buttons.role.open', icons: ICONS.open },
    close: { key: 'buttons.role.close', icons: ICONS.close },
    toggle: { key: 'buttons.toggleGate', icons: ['swap-horizontal', 'sync', 'power'] },
  },
  lock: {
    open: { key: 'buttons.role.unlock', icons: ICONS.unlock },
    close: { key: 'buttons.role.lock', icons: ICONS.lock },
    toggle: { key: 'buttons.toggle', icons: ['swap-vertical', 'key', 'power'] },
  },
} as const satisfies Record<
  WordFamily,
  Record<'open' | 'close' | 'toggle', { key: TextKey; icons: readonly [string, ...string[]] }>
>

type Icons = (typeof ICONS)[keyof typeof ICONS] | (typeof WORDS)[WordFamily]['toggle']['icons']
/** The icons that a button can have. */
export type ButtonIcon = Icons[number]

export function isButtonRole(value: unknown): value is ButtonRole {
  return BUTTON_ROLES.some(role => role === value)
}

export function roleOpens(role: ButtonRole): boolean {
  return role === 'open' || role === 'unlock'
}

/** Leaves blank fields out, so that an unchanged list compares equal to the server's. */
function makeButton(
  action: RemoteAction,
  role: DoorButton['role'],
  label: unknown,
  icon: unknown,
): DoorButton {
  return {
    action,
    role,
    ...(textOf(label) && { label: textOf(label)?.slice(0, BUTTON_LABEL_MAX) }),
    ...(textOf(icon) && { icon: textOf(icon)?.slice(0, BUTTON_LABEL_MAX) }),
  }
}

/** Reads the server's button list: none, one "toggle" button, or at least two with roles, sorted by action. */
export function doorButtonsFromDto(raw: unknown): DoorButton[] {
  const entries = Array.isArray(raw) ? raw.filter(isRecord) : []
  const [only] = entries
  if (entries.length === 1 && only?.role === 'toggle' && isRemoteAction(only.action)) {
    return [makeButton(only.action, 'toggle', only.label, only.icon)]
  }
  const buttons = entries.flatMap(({ action, role, label, icon }) =>
    isRemoteAction(action) && isButtonRole(role) ? [makeButton(action, role, label, icon)] : [],
  )
  return buttons.length < 2 ? [] : buttons.sort((a, b) => a.action - b.action)
}

/**
 * Turns the editor's choices, by remote button, into the list that the server keeps. "needOwn": the door's own
 * button has to be one of several.
 */
export function buildButtons(
  ownAction: RemoteAction,
  choices: Record<number, ButtonChoice>,
): DoorButton[] | 'needOwn' {
  const buttons = Object.entries(choices).flatMap(([action, { role, label, icon }]) =>
    role ? [makeButton(Number(action) as RemoteAction, role, label, icon)] : [],
  )
  if (buttons.length > 0 && !buttons.some(button => button.action === ownAction)) return 'needOwn'
  if (buttons.length > 1) return buttons
  const own = makeButton(ownAction, 'toggle', choices[ownAction]?.label, choices[ownAction]?.icon)
  return own.label || own.icon ? [own] : []
}

/** Which remote buttons of a hub are in use, and by which endpoint. Cars have no remote buttons. */
export function actionsTaken(
  endpoints: Pick<Endpoint, 'endpointId' | 'kind' | 'action' | 'buttons' | 'config'>[],
  exceptEndpointId?: number,
): Map<number, number> {
  const taken = new Map<number, number>()
  for (const { endpointId, kind, action, buttons = [], config } of endpoints) {
    if (endpointId === exceptEndpointId || kind === 'car') continue
    const closes = closeAction({ kind, buttons }) ?? config?.closeAction
    for (const used of [action, ...buttons.map(button => button.action), closes]) {
      if (isRemoteAction(used)) taken.set(used, endpointId)
    }
  }
  return taken
}

type TileButton = DoorButton & { role: ButtonRole }

/** The buttons laid out on a gate's tile; none for a gate with a single button. */
export function tileButtons({ kind, buttons = [] }: Pick<Door, 'kind' | 'buttons'>): TileButton[] {
  if (kind !== 'parking' || buttons.length < 2) return []
  return buttons
    .filter((button): button is TileButton => button.role !== 'toggle')
    .sort((a, b) => TILE_ORDER.indexOf(a.role) - TILE_ORDER.indexOf(b.role) || a.action - b.action)
}

/** The action of the first of these roles that the tile has. */
function tileAction(endpoint: Pick<Door, 'kind' | 'buttons'>, roles: ButtonRole[]): RemoteAction | undefined {
  return tileButtons(endpoint).find(button => roles.includes(button.role))?.action
}

export function openAction<A extends EndpointAction>(
  endpoint: Pick<Door, 'kind' | 'buttons'> & { action: A },
): A | RemoteAction {
  return tileAction(endpoint, ['open', 'unlock']) ?? endpoint.action
}

/** None when no button closes the door; older doors may then have one in their `config`. */
export function closeAction(endpoint: Pick<Door, 'kind' | 'buttons'>): RemoteAction | undefined {
  return tileAction(endpoint, ['close', 'lock'])
}

export function isRemoteGate<D extends Pick<Door, 'kind' | 'action'>>(
  door: D,
): door is D & { action: RemoteAction } {
  return door.kind === 'parking' && isRemoteAction(door.action)
}

/** A gate whose one remote button both opens and closes it. */
export function isToggleDoor(endpoint: Door): boolean {
  return isRemoteGate(endpoint) && tileButtons(endpoint).length === 0
}

/** The entry that names a one-button gate's button. */
export function toggleRow({ buttons = [] }: Pick<Door, 'buttons'>): DoorButton | undefined {
  return buttons.length === 1 && buttons[0]?.role === 'toggle' ? buttons[0] : undefined
}

export function rolesFor(endpoint: Door): readonly ButtonRole[] {
  return wordFamily(endpoint) === 'lock' ? ['unlock', 'lock', 'stop'] : BUTTON_ROLES
}

export function roleLabelKey(role: ButtonRole, endpoint: Door): TextKey {
  return role === 'open' || role === 'close' ? WORDS[wordFamily(endpoint)][role].key : `buttons.role.${role}`
}

/** The icons to choose from; the first is the default. */
export function iconsFor(role: DoorButton['role'], endpoint: Door): readonly [ButtonIcon, ...ButtonIcon[]] {
  return role === 'open' || role === 'close' || role === 'toggle'
    ? WORDS[wordFamily(endpoint)][role].icons
    : ICONS[role]
}

export function buttonLabel(button: TileButton, endpoint: Door, t: typeof tr): string {
  return button.label ?? t(roleLabelKey(button.role, endpoint))
}

/** Names the press of a button in a sentence of the activity feed. */
export function pressWord(role: ButtonRole, endpoint: Door | undefined, t: typeof tr): string {
  if (!endpoint)
    return t(role === 'open' || role === 'close' ? WORDS.updown[role].key : `buttons.role.${role}`)
  const label = tileButtons(endpoint).find(button => button.role === role)?.label
  return label ?? t(roleLabelKey(role, endpoint))
}

export function buttonGlyph(button: Pick<DoorButton, 'role' | 'icon'>, endpoint: Door): ButtonIcon {
  const icons = iconsFor(button.role, endpoint)
  return icons.find(icon => icon === button.icon) ?? icons[0]
}

export function toggleGlyph(endpoint: Door): ButtonIcon {
  return buttonGlyph({ role: 'toggle', icon: toggleRow(endpoint)?.icon }, endpoint)
}

/** What a one-button door's button does next; `open` is unknown without a sensor. */
export function toggleCaptionKey(endpoint: Door, open: boolean | null | undefined): TextKey {
  const words = WORDS[wordFamily(endpoint)]
  if (open == null) return words.toggle.key
  return open ? words.close.key : words.open.key
}
