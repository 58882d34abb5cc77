import { useAuthStore } from '@/core/session/auth-store'
import { needsAppUpdateForFirmware } from '@/core/update-policy/scoped-firmware'
import { buttonCommand } from '@/model/doors/door-commands'
import type { ReceiverProfile } from '@/model/doors/parking-receivers'
import { currentParkingTarget, type ParkingCommand, type ParkingTarget } from '@/model/doors/parking-setup'
import { hubKeyOf } from '@/model/records/module'
import { buildBleCmd, type RemoteAction } from '@/protocol/commands'
import type { UnlockOutcome } from '@/store/device/base/unlock-types'
import { useStore } from '@/store/device-store'

/** Whether the hub can press its button in the receiver's pattern, and this app may talk to the hub. */
export function hubFits(hubId: string, { minFirmware }: ReceiverProfile) {
  const firmware = useStore.getState().deviceFw[hubKeyOf(hubId)]
  return firmware !== undefined && firmware >= minFirmware && !needsAppUpdateForFirmware(firmware)
}

/** The remote button, pressed as the receiver expects it while it learns. */
export const pairingCommand = (action: RemoteAction, { pattern }: ReceiverProfile) =>
  buildBleCmd(action, pattern.pulseMs, 0, 0, pattern.repeat, pattern.gapMs)

/** Sends the signal that the receiver learns, or the press with which Home opens the gate. */
export async function sendParkingSetupCommand(
  target: ParkingTarget,
  profile: ReceiverProfile,
  command: ParkingCommand,
  goesOn: () => boolean,
): Promise<UnlockOutcome> {
  const { modules, _bleUnlock } = useStore.getState()
  const current = currentParkingTarget(target, useAuthStore.getState().user?.id, modules)
  const mayGo = () => goesOn() && hubFits(target.canonicalId, profile)
  if (!current || !mayGo()) return 'rejected'
  const { module, endpoint } = current
  return _bleUnlock(module.id, {
    cmd:
      command === 'pair'
        ? pairingCommand(endpoint.action, profile)
        : buttonCommand(module, endpoint, endpoint.action),
    kind: command === 'pair' ? 'pulse' : 'open',
    garage: true,
    endpointId: endpoint.endpointId,
    endpointKey: endpoint.id,
    authorize: mayGo,
    feedback: 'inline',
  })
}
