import { create } from 'zustand'
import { mapChanged } from '@/lib/map-changed'
import { randomId } from '@/lib/random-id'
import { savedStore } from '@/lib/saved-store'
import { type PeopleList, withMember, withoutMembers } from '@/model/people-rules/people-lists'
import { storage } from '@/platform'
import { noteEdits } from './people-unsent'

interface PeopleListsState {
  lists: PeopleList[]
  /** Answers the id of the new list. */
  createList(name: string): string
  renameList(listId: string, name: string): void
  deleteList(listId: string): void
  /** Takes the person out of every other list. */
  addMember(listId: string, personId: string): void
  removeMember(listId: string, personId: string): void
  /** The hubs that the list opens, until an end or for good. */
  setDoors(listId: string, doorIds: string[], expiresAt?: string | null): void
}

/** The user's lists of people. */
export const usePeopleLists = create<PeopleListsState>()(
  savedStore(
    (set, get) => {
      function edit(change: (lists: PeopleList[]) => PeopleList[]) {
        const before = get().lists
        set(({ lists }) => ({ lists: change(lists) }))
        const after = get().lists
        const changed = [
          ...before.filter(list => !after.includes(list)),
          ...after.filter(list => !before.includes(list)),
        ]
        noteEdits({ lists: changed.map(({ id }) => id) })
      }
      const editOne = (listId: string, change: (list: PeopleList) => PeopleList) =>
        edit(lists => mapChanged(lists, list => (list.id === listId ? change(list) : list)))

      return {
        lists: [],
        createList(name) {
          const id = Date.now().toString(36) + randomId(6)
          edit(lists => [...lists, { id, name: name.trim(), memberIds: [] }])
          return id
        },
        renameList: (listId, name) => editOne(listId, list => ({ ...list, name })),
        deleteList: listId => edit(lists => lists.filter(({ id }) => id !== listId)),
        addMember: (listId, personId) => edit(lists => withMember(lists, listId, personId)),
        removeMember: (listId, personId) => editOne(listId, list => withoutMembers(list, [personId])),
        setDoors: (listId, doorIds, expiresAt = null) =>
          editOne(listId, list => ({ ...list, doorIds, expiresAt })),
      }
    },
    { name: 'zemi-people-lists', storage, partialize: ({ lists }) => ({ lists }) },
  ),
)
