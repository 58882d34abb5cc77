import { create } from 'zustand'
import { savedStore } from '@/lib/saved-store'
import type { PersonMeta } from '@/model/people-rules/people-meta'
import { storage } from '@/platform'
import { noteEdits } from './people-unsent'

interface PeopleMetaState {
  /** By person id. */
  meta: Record<string, PersonMeta>
  /** Lays the given fields over the person's notes; a field without a value is cleared. */
  setMeta(personId: string, change: PersonMeta): void
}

/** The user's private notes on people. */
export const usePeopleMeta = create<PeopleMetaState>()(
  savedStore(
    set => ({
      meta: {},
      setMeta(personId, change) {
        set(({ meta }) => ({ meta: { ...meta, [personId]: { ...meta[personId], ...change } } }))
        noteEdits({ people: [personId] })
      },
    }),
    { name: 'zemi-people-meta', storage, partialize: ({ meta }) => ({ meta }) },
  ),
)
