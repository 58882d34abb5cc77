import { SCOPED_FIRMWARE_MIN_ANDROID_BUILD } from '@/core/update-policy/scoped-firmware'
import { MANUAL_DOWNLOAD_URL } from '@/core/update-policy/store-link'
import { useLangStore } from '@/i18n/language'
import { tr } from '@/i18n/lookup'
import { myRangesFor } from '@/model/access-hours/links'
import { hoursOutsideMessage, lockHoursResultMessage } from '@/model/access-hours/texts'
import { relayCommand } from '@/model/doors/door-commands'
import { withHouse } from '@/model/records/house'
import { type HubKey, hubKey, type Module } from '@/model/records/module'
import { systemPages } from '@/platform'
import { type CommandAction, MAIN_RELAY_ACTION } from '@/protocol/commands'
import type { VerdictCode } from '@/protocol/verdicts'
import { useHouseStore } from '../../house-store'
import type { DeviceStoreApi } from '../base/slice'
import type { CommandKind, UnlockOptions } from '../base/unlock-types'
import { noteOpening } from './cooldown'
import { noteActuated } from './phase'
import { cancelRelock, relockKey, scheduleRelock, showDoorLeft } from './relock'

/** One command on its way to a hub, with what both roads derive from its options. */
export interface Command {
  module: Module
  hub: HubKey
  options: UnlockOptions
  cmd: Uint8Array
  action: CommandAction
  kind: CommandKind
  /** For a gate or car rather than the main door. */
  garage: boolean
  /** Names the pause between two openings of this door. */
  cooldownKey: string
  /** Once the command has gone out: forgets that the door got it. */
  takeBack?(): void
}

/** None when the door is gone. */
export function commandOf(module: Module, options: UnlockOptions): Command | undefined {
  const { cmd: build = relayCommand } = options
  const cmd = typeof build === 'function' ? build(module) : build
  if (!cmd) return undefined
  const action = (cmd[0] ?? MAIN_RELAY_ACTION) as CommandAction
  const gateKey = options.endpointKey ?? relockKey(module.id, true)
  return {
    module,
    hub: hubKey(module),
    options,
    cmd,
    action,
    kind: options.kind ?? 'open',
    garage: options.garage === true || action !== MAIN_RELAY_ACTION,
    cooldownKey: action === MAIN_RELAY_ACTION ? module.id : gateKey,
  }
}

/** Whether a load has brought other buttons, or none, since the command was built: its output may be another door's. */
export function isOutdated({ module, options, action }: Command, modules: Module[]): boolean {
  const now = modules.find(({ id }) => id === module.id)
  return now !== undefined && commandOf(now, options)?.action !== action
}

export function refuse({ getState }: DeviceStoreApi, key: 'scope.noDoorAccess' | 'scope.noGarageAccess') {
  getState().showUnlockError(tr(key))
  return 'rejected' as const
}

/** The hub's firmware is too new for this installation. */
export function showFirmwareAppUpdate({ getState }: DeviceStoreApi): void {
  getState().showUnlockError(tr('fw.appRequired.android', { build: SCOPED_FIRMWARE_MIN_ANDROID_BUILD }), {
    action: {
      label: tr('update.open'),
      run: () => void systemPages.openUrl(MANUAL_DOWNLOAD_URL).catch(() => {}),
    },
  })
}

/** Shows at the door and its control that the hub has taken the command, by whatever road it came. */
export function showAccepted(store: DeviceStoreApi, command: Command): void {
  const { module, kind, garage, cooldownKey, options } = command
  if (kind !== 'open' && kind !== 'close') return
  const { endpointKey, lock } = options
  const door = { garage, endpointKey }
  showDoorLeft(store, module.id, door, kind === 'open')
  if (kind === 'open') {
    noteOpening(cooldownKey)
    scheduleRelock(store, module.id, door)
  } else if (!lock) cancelRelock(store, endpointKey ?? relockKey(module.id, true))
  noteActuated(store, endpointKey ?? module.id, lock)
}

/** What the person calls the door that a command was for. */
export function commandTargetLabel(
  { endpoints }: Module,
  action: CommandAction,
  { endpointKey, endpointId }: Pick<UnlockOptions, 'endpointKey' | 'endpointId'>,
): string {
  const endpoint =
    endpoints.find(({ id }) => id === endpointKey) ??
    endpoints.find(candidate => endpointId !== undefined && candidate.endpointId === endpointId) ??
    endpoints.find(candidate => candidate.action === action)
  return endpoint?.label || tr(`endpoint.kind.${action === MAIN_RELAY_ACTION ? 'entrance' : 'parking'}`)
}

/** Home may show another house than the person believes, and its doors may have the same names. */
export const targetName = ({ module, action, options }: Command) =>
  withHouse(commandTargetLabel(module, action, options), module.houseId, useHouseStore.getState().houses)

/** What the person reads after a command that doesn't open, or may not. */
export function closedText(command: Command): string {
  const { button } = command.options
  const name = targetName(command)
  return button ? tr('toast.buttonSent', { button, name }) : tr('toast.garageClosed', { name })
}

/** The user's own hours at the door. */
function rangesOf({ module, action, options }: Command) {
  const endpoint = module.endpoints.find(candidate => candidate.action === action)
  return myRangesFor(module.myHours, options.endpointId ?? endpoint?.endpointId ?? 0)
}

export const outsideHoursText = (command: Command) =>
  hoursOutsideMessage(rangesOf(command), useLangStore.getState().lang)

/** The words for a verdict on hours; none for every other verdict. */
export const hoursVerdictText = (command: Command, verdict: VerdictCode) =>
  lockHoursResultMessage(verdict, rangesOf(command), useLangStore.getState().lang)
