import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { whenRestored } from '@/lib/saved-store'
import type { PeopleMetaDoc } from '@/model/people-rules/people-lists'
import { phone } from '../../../simulator/phone/device'
import { household } from '../../../simulator/server'
import { newHome, type Server } from '../../../simulator/test-world'

const SARA = { id: 1, phone: '989121110001' }
const REZA = { id: 2, phone: '989121110002' }
const READ = 'GET /users/people-meta/'
const SEND = 'PUT /users/people-meta/'

let server: Server

beforeEach(() => {
  server = newHome(household).server
})

/** Starts the app anew; what the last run still had to do ends with it. */
async function startApp(person?: typeof SARA) {
  vi.clearAllTimers()
  vi.resetModules()
  const { useAuthStore } = await import('@/core/session/auth-store')
  const { usePeopleLists } = await import('./people-lists')
  const { usePeopleMeta } = await import('./people-meta')
  const { hydratePeopleMeta, forgetPeople } = await import('./people-sync')
  await Promise.all([useAuthStore, usePeopleLists, usePeopleMeta].map(whenRestored))
  if (person) await signInApp(server, person.phone)
  const lists = usePeopleLists.getState
  return {
    lists,
    notes: usePeopleMeta.getState,
    names: () => lists().lists.map(({ name }) => name),
    idOf: (name: string) => lists().lists.find(list => list.name === name)!.id,
    hydrate: hydratePeopleMeta,
    signOut() {
      useAuthStore.getState().logout()
      forgetPeople()
    },
  }
}

const passed = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const atServer = (person = SARA) => server.records.peopleNotes.get(person.id) as PeopleMetaDoc | undefined
const namesAtServer = () => atServer()?.lists.map(({ name }) => name)

/** What another phone of Sara has sent. */
const fromOtherPhone = (change: (doc: PeopleMetaDoc) => Partial<PeopleMetaDoc>) => {
  const doc = atServer() ?? { lists: [], meta: {} }
  server.records.peopleNotes.set(SARA.id, { ...doc, ...change(doc) })
}

function setOnline(online: boolean) {
  server.offline = !online
  phone.set({ online })
}

test('edits go out together, a second after the last one', async () => {
  const app = await startApp(SARA)
  await app.hydrate()
  const id = app.lists().createList(' Floor 3 ')
  await passed(900)
  app.lists().renameList(id, 'Floor 4')
  app.notes().setMeta('2', { alias: 'Brother' })
  await passed(999)
  expect(server.seen(SEND)).toHaveLength(0)
  await passed(1)
  expect(atServer()).toEqual({
    lists: [{ id, name: 'Floor 4', memberIds: [] }],
    meta: { 2: { alias: 'Brother' } },
  })
  await passed(60_000)
  expect(server.seen(SEND)).toHaveLength(1)
})

test('an edit takes nothing from the server that a newer app on another phone has noted', async () => {
  const newer = {
    lists: [{ id: 'a', name: 'Tenants', memberIds: ['3'], color: 'red' }],
    meta: { 2: { alias: 'Brother', isFavourite: true } },
    order: ['a'],
  }
  server.records.peopleNotes.set(SARA.id, newer)
  const app = await startApp(SARA)
  await app.hydrate()
  app.notes().setMeta('2', { unit: '7' })
  await passed(1000)
  expect(atServer()).toEqual({ ...newer, meta: { 2: { alias: 'Brother', isFavourite: true, unit: '7' } } })
})

test('edits made without network outlive a restart, and join those of another phone', async () => {
  const app = await startApp(SARA)
  await app.hydrate()
  for (const name of ['Family', 'Floor 3', 'Cleaners', 'Old']) app.lists().createList(name)
  app.notes().setMeta('2', { alias: 'Brother' })
  await passed(1000)

  setOnline(false)
  app.lists().addMember(app.idOf('Floor 3'), '2')
  app.lists().deleteList(app.idOf('Old'))
  app.notes().setMeta('3', { category: 'neighbor' })
  await passed(5000)
  fromOtherPhone(({ lists, meta }) => ({
    lists: lists
      .filter(({ name }) => name !== 'Cleaners')
      .map(list => (list.name === 'Family' ? { ...list, name: 'Us', memberIds: ['2', '9'] } : list)),
    meta: { ...meta, 9: { unit: '12' } },
  }))

  const restarted = await startApp()
  await restarted.hydrate()
  expect(restarted.names()).toEqual(['Family', 'Floor 3', 'Cleaners'])
  setOnline(true)
  await passed(0)
  const both = {
    lists: [
      { name: 'Us', memberIds: ['9'] },
      { name: 'Floor 3', memberIds: ['2'] },
    ],
    meta: { 2: { alias: 'Brother' }, 3: { category: 'neighbor' }, 9: { unit: '12' } },
  }
  expect(atServer()).toMatchObject(both)
  expect({ ...restarted.lists(), ...restarted.notes() }).toMatchObject(both)
  expect(restarted.names()).toHaveLength(2)
})

test('an edit made while the last one travels goes after it, and a lost answer is no loss', async () => {
  const app = await startApp(SARA)
  await app.hydrate()
  const id = app.lists().createList('Family')
  const answer = server.hold(SEND)
  await passed(1000)
  app.lists().renameList(id, 'Us')
  answer()
  await passed(1000)
  expect(namesAtServer()).toEqual(['Us'])

  server.disturb(SEND, 'lose answer')
  app.lists().renameList(id, 'All of us')
  await passed(1000)
  fromOtherPhone(() => ({ meta: { 9: { unit: '12' } } }))
  app.lists().createList('Cleaners')
  await passed(1000)
  expect(atServer()).toMatchObject({ lists: [{ name: 'All of us' }, { name: 'Cleaners' }], meta: { 9: {} } })
})

test('lists that an older app has left here are sent when the server has none', async () => {
  const lists = [{ id: 'a', name: 'Family', memberIds: ['2'] }]
  phone.shelf.setItem('zemi-people-lists', JSON.stringify({ state: { lists }, version: 0 }))
  const app = await startApp(SARA)
  await app.hydrate()
  expect(atServer()).toEqual({ lists, meta: {} })

  // From now on an empty copy says that another phone has deleted the last list.
  fromOtherPhone(() => ({ lists: [] }))
  const restarted = await startApp()
  await restarted.hydrate()
  expect(restarted.names()).toEqual([])
  expect(server.seen(SEND)).toHaveLength(1)
})

test('a sign-out empties the phone and leaves the server its copy, whatever was on its way', async () => {
  const app = await startApp(SARA)
  await app.hydrate()
  app.lists().createList('Family')
  app.notes().setMeta('2', { alias: 'Brother' })
  await passed(1000)
  app.lists().deleteList(app.idOf('Family'))
  app.signOut()
  expect(app.names()).toEqual([])
  expect(app.notes().meta).toEqual({})
  await passed(5000)
  expect(namesAtServer()).toEqual(['Family'])

  await signInApp(server, SARA.phone)
  const answer = server.hold(READ)
  const late = app.hydrate()
  await passed(0)
  app.signOut()
  await signInApp(server, REZA.phone)
  answer()
  await Promise.all([late, app.hydrate()])
  expect(app.names()).toEqual([])
  expect(atServer(REZA)).toBeUndefined()

  app.signOut()
  await signInApp(server, SARA.phone)
  await app.hydrate()
  expect(app.names()).toEqual(['Family'])
})

test('nobody inherits the lists of an account whose sign-out was cut off', async () => {
  const app = await startApp(SARA)
  await app.hydrate()
  app.lists().createList('Family')
  await passed(0)
  const left = phone.shelf.getItem('zemi-people-lists')!
  const unsent = phone.shelf.getItem('zemi-people-unsent')!
  app.signOut()
  await passed(0)
  phone.shelf.setItem('zemi-people-lists', left)
  phone.shelf.setItem('zemi-people-unsent', unsent)

  const restarted = await startApp(REZA)
  expect(restarted.names()).toEqual(['Family'])
  server.disturb(READ, 'lose')
  await restarted.hydrate()
  expect(restarted.names()).toEqual([])
  await restarted.hydrate()
  await passed(5000)
  expect(atServer(REZA)).toBeUndefined()
})
