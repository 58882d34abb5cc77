import { useShallow } from 'zustand/react/shallow'
import { useAuthStore } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { buildInbox, type InboxItem } from '@/model/activity/inbox'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { modulesInHouse } from '@/model/records/house'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { useHouseStore, useSelectedHouse } from '@/store/house-store'
import { useHubToUpdate } from './hub-to-update'

/** The notices of the selected house, newest first. */
export function useInbox(now: number): InboxItem[] {
  const { t } = useT()
  const meId = useAuthStore(({ user }) => user?.id.toString())
  const houses = useHouseStore(store => store.houses)
  const houseId = useSelectedHouse()?.id
  const lastReadAt = useSettings(settings => settings.inboxLastReadAt)
  const dismissed = useSettings(settings => settings.inboxDismissed)
  const known = useStore(
    useShallow(({ modules, activity, myEvents, users, activityActors, invites }) => ({
      modules,
      activity,
      myEvents,
      users,
      invites,
      actors: activityActors,
    })),
  )
  const modules = modulesInHouse(known.modules, houseId, houses)
  const outdated = useHubToUpdate(modules)
  const version = useStore(({ firmwareLatest }) => firmwareLatest?.version)

  return buildInbox({
    t,
    ...known,
    modules,
    meId,
    houseIds: houses.length > 0 ? houses.map(house => house.id) : undefined,
    firmware:
      outdated && version !== undefined
        ? { moduleId: outdated.id, door: moduleDisplayName(outdated), version }
        : undefined,
    lastReadAt,
    dismissed,
    now,
  })
}
