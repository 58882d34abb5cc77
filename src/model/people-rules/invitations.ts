import { scopedDoorLabel } from '../records/endpoint-labels'
import type { Invite, InviteTarget } from '../records/invite'
import type { Module } from '../records/module'

function targetsOf(invite: Invite): Partial<InviteTarget>[] {
  if (invite.targets?.length) return invite.targets
  return [{ device_id: invite.device_id ?? undefined, device_name: invite.device_name }]
}

export function inviteDeviceIds(invite: Invite): number[] {
  return targetsOf(invite).flatMap(target => target.device_id ?? [])
}

export function invitesInHouse(invites: Invite[], deviceIds: readonly number[]): Invite[] {
  return invites.filter(invite => inviteDeviceIds(invite).some(id => deviceIds.includes(id)))
}

export function inviteDisplayName(invite: Invite): string {
  const name = `${invite.first_name ?? ''} ${invite.last_name ?? ''}`.trim()
  return name || invite.contact_phone?.trim() || invite.contact_email?.trim() || ''
}

/** The doors as the user knows them; hubs that aren't the user's go by the name in the invitation. */
export function inviteDoorNames(invite: Invite, modules: Module[]): string {
  return targetsOf(invite)
    .map(({ device_id, device_name, can_control_door, can_control_garage }) => {
      const module = modules.find(m => m.deviceId === device_id)
      if (!module) return device_name
      const isScoped = can_control_door !== undefined || can_control_garage !== undefined
      return scopedDoorLabel(
        module,
        isScoped
          ? { canDoor: can_control_door !== false, canGarage: can_control_garage !== false }
          : undefined,
      )
    })
    .filter(Boolean)
    .join(' · ')
}
