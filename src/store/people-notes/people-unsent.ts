import { create } from 'zustand'
import { savedStore } from '@/lib/saved-store'
import type { PeopleEdits } from '@/model/people-rules/people-lists'
import { storage } from '@/platform'

interface Unsent extends PeopleEdits {
  /** Whose lists and notes this phone holds; null until the server has answered for the first time. */
  account: number | null
}

/** Which lists and notes have changed, or gone, since the server last took them. */
export const usePeopleUnsent = create<Unsent>()(
  savedStore((): Unsent => ({ account: null, lists: [], people: [] }), {
    name: 'zemi-people-unsent',
    storage,
  }),
)

/** For each edit of the user; what the app replaces by itself isn't one. */
export function noteEdits({ lists = [], people = [] }: Partial<PeopleEdits>) {
  if (lists.length === 0 && people.length === 0) return
  usePeopleUnsent.setState(before => ({
    lists: [...new Set([...before.lists, ...lists])],
    people: [...new Set([...before.people, ...people])],
  }))
}
