import { isRecord } from '@/lib/is-record'
import { mapChanged } from '@/lib/map-changed'
import type { PersonMeta } from './people-meta'

/** People under one name, who get the same doors. Nobody is in two lists. */
export interface PeopleList {
  id: string
  name: string
  /** By person id. */
  memberIds: string[]
  /** The hubs that the list opens to its members, by module id. */
  doorIds?: string[]
  /** When that ends; null for never. */
  expiresAt?: string | null
}

/** What the server keeps of an account's lists and notes. */
export interface PeopleMetaDoc {
  lists: PeopleList[]
  /** By person id. */
  meta: Record<string, PersonMeta>
}

/** Ids of lists and of people with notes. */
export interface PeopleEdits {
  lists: string[]
  people: string[]
}

export const withoutMembers = (list: PeopleList, people: readonly string[]): PeopleList =>
  list.memberIds.some(id => people.includes(id))
    ? { ...list, memberIds: list.memberIds.filter(id => !people.includes(id)) }
    : list

/** Moves a person into a list, out of the one that they were in. */
export function withMember(lists: PeopleList[], listId: string, personId: string): PeopleList[] {
  if (!lists.some(({ id }) => id === listId)) return lists
  return mapChanged(lists, list => {
    if (list.id !== listId) return withoutMembers(list, [personId])
    return list.memberIds.includes(personId) ? list : { ...list, memberIds: [...list.memberIds, personId] }
  })
}

/** The server's copy with what was edited here in its place, or gone from it. */
export function mergeEdits(server: PeopleMetaDoc, here: PeopleMetaDoc, edits: PeopleEdits): PeopleMetaDoc {
  const isEdited = ({ id }: PeopleList) => edits.lists.includes(id)
  const edited = here.lists.filter(isEdited)
  const members = edited.flatMap(({ memberIds }) => memberIds)
  const meta = { ...server.meta }
  for (const id of edits.people) {
    delete meta[id]
    if (here.meta[id]) meta[id] = here.meta[id]
  }
  return {
    ...server,
    lists: [
      ...server.lists.flatMap(list =>
        isEdited(list) ? edited.filter(({ id }) => id === list.id) : withoutMembers(list, members),
      ),
      ...edited.filter(({ id }) => !server.lists.some(list => list.id === id)),
    ],
    meta,
  }
}

/**
 * Reads the server's answer; what doesn't fit is left out. What this app doesn't know stays: a newer one has noted it on
 * another phone, and the next edit here would take it from the server.
 */
export function readPeopleDoc(answer: unknown): PeopleMetaDoc {
  const doc = isRecord(answer) ? answer : {}
  const { lists, meta } = doc
  return {
    ...doc,
    lists: Array.isArray(lists) ? lists.filter(isPeopleList) : [],
    meta: isRecord(meta) ? Object.fromEntries(Object.entries(meta).filter(isNotes)) : {},
  }
}

const isTextList = (value: unknown) => Array.isArray(value) && value.every(item => typeof item === 'string')

const isPeopleList = (value: unknown): value is PeopleList =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.name === 'string' &&
  isTextList(value.memberIds) &&
  (value.doorIds === undefined || isTextList(value.doorIds))

const isNotes = (entry: [string, unknown]): entry is [string, PersonMeta] =>
  isRecord(entry[1]) && [entry[1].category, entry[1].alias, entry[1].unit].every(isTextOrNone)

const isTextOrNone = (value: unknown) => value === undefined || typeof value === 'string'
