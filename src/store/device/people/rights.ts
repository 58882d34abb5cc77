import { useAuthStore } from '@/core/session/auth-store'
import { canManageGrant } from '@/model/people-rules/invite-rights'
import { moduleOf } from '../base/modules'
import type { Slice } from '../base/slice'

export interface RightsActions {
  canManageModule(moduleId: string): boolean
  canManagePerson(personId: string, moduleId: string): boolean
}

/** Whom and what the signed-in user may manage. */
export const rights: Slice<object, RightsActions> = {
  initial: {},
  actions: (_set, get, store) => ({
    canManageModule: moduleId =>
      isPlatformAdmin() || get().modules.some(({ id, myRole }) => id === moduleId && myRole === 'owner'),
    canManagePerson: (personId, moduleId) => {
      const module = moduleOf(store, moduleId)
      const person = get().users.find(({ id }) => id === personId)
      return module !== undefined && person !== undefined && canManageGrant(person, module, isPlatformAdmin())
    },
  }),
}

export const isPlatformAdmin = () => useAuthStore.getState().user?.is_platform_admin === true
