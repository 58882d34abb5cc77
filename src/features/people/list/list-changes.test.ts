import { expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import type { PeopleList } from '@/model/people-rules/people-lists'
import { door, gate, hub, person } from '@/model/records/test-people'
import { useStore } from '@/store/device-store'
import { usePeopleLists } from '@/store/people-notes/people-lists'
import { newHome } from '../../../../simulator/test-world'
import { addToList, saveAccess, stepsForAll, whoStays } from './list-changes'

const [PAST, END] = ['2026-02-02T10:00:00Z', '2026-03-08T10:00:00Z']

test.each<[string, Partial<PeopleList>, string | null, string[], string[]]>([
  ['a new hub', {}, null, ['end over', 'give out'], ['ends']],
  ['a new hub and end', {}, END, ['end ends', 'end over', 'give out'], ['good']],
  ['nothing', { doorIds: ['1'] }, null, ['end over'], ['ends', 'out']],
  ['an end', { doorIds: ['1'] }, END, ['end ends', 'end over'], ['good', 'out']],
  ['its end again', { doorIds: ['1'], expiresAt: END }, END, ['end ends', 'end over'], ['good', 'out']],
  ['no end any more', { doorIds: ['1'], expiresAt: END }, null, ['end ends', 'end over'], ['out']],
  ['nothing after its end', { doorIds: ['1'], expiresAt: PAST }, PAST, ['end ends'], ['good', 'out']],
])(
  'a list that gets %s lets nobody in again who has lost a hub, and names for whom something stays',
  (...row) => {
    const [, change, until, steps, keepers] = row
    const roleByModule = { 1: 'user' } as const
    const members = [
      person('ends', ['1'], { roleByModule, accessUntil: { 1: '2026-03-02T10:00:00Z' } }),
      person('good', ['1'], { roleByModule }),
      person('over', ['1'], { roleByModule, accessUntil: { 1: PAST }, expiredAccess: ['1'] }),
      person('out', ['2'], { roleByModule: { 2: 'user' } }),
    ]
    const hubs = [hub(1, [door(11), gate(12)]), hub(2, [door(21)])]
    const list = { id: 'a', name: 'Cleaners', memberIds: [], ...change }
    const plan = stepsForAll(list, members, ['1'], until)
    expect(plan.map(({ is, personId }) => `${is} ${personId}`)).toEqual(steps)

    const beingLetIn = person('now', ['1'])
    const staying = (picked: string[]) =>
      whoStays(list, [...members, beingLetIn], { hubs, picked, until }).map(({ id }) => id)
    expect(staying(['1'])).toEqual(keepers)
    members[1]!.accessScope['1'] = { canDoor: false, canGarage: true }
    expect(staying(['1']), 'who may open the gate alone').toContain('good')
    if (list.doorIds) expect(staying([]), 'whom no unticked hub locks out').toEqual(['ends', 'good', 'now'])
  },
)

async function signInSara() {
  const { server } = newHome()
  await signInApp(server, '989121110001')
  await useStore.getState().fetchAll()
  return server
}

test.each<[string, (id: string) => unknown]>([
  ['removed', id => useStore.getState().removeUser(id)],
  ['taken off the list', id => usePeopleLists.getState().removeMember('a', id)],
])('whoever is %s while others still get its access stays out', async (_way, leave) => {
  const server = await signInSara()
  const garage = server.records.devices[1]!
  const [sara, reza, neda] = [1, 2, 3]
  garage.grants = garage.grants.filter(({ account }) => account !== reza)
  await useStore.getState().fetchAll()
  const memberIds = [`${neda}`, `${reza}`]
  usePeopleLists.setState({ lists: [{ id: 'a', name: 'Friends', memberIds, expiresAt: END }] })

  server.disturb('POST /devices/5/access/', { lateMs: 1000 })
  const saved = saveAccess('a', ['5'], undefined)
  await leave(`${reza}`)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await saved).toBe(true)
  expect(garage.grants.map(({ account }) => account)).toEqual([sara, neda])
})

test('whoever saves a list again before it is saved gives everybody what they chose last', async () => {
  const server = await signInSara()
  usePeopleLists.setState({ lists: [{ id: 'a', name: 'Guests', memberIds: ['3'] }] })
  const inDays = (days: number) => new Date(Date.now() + days * 86_400_000)

  server.disturb('POST /devices/4/access/', { lateMs: 1000 })
  void saveAccess('a', ['4', '5'], inDays(30))
  const end = inDays(1)
  const saved = saveAccess('a', ['4', '5'], end)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await saved).toBe(true)
  const grants = server.records.devices.map(({ grants }) => grants.find(({ account }) => account === 3))
  expect(grants).toMatchObject([{ valid_until: end.toISOString() }, { valid_until: end.toISOString() }])
})

test('whoever is removed while a list is saved twice stays out, also where no load tells of that', async () => {
  const server = await signInSara()
  usePeopleLists.setState({ lists: [{ id: 'a', name: 'Guests', memberIds: ['3'] }] })

  server.disturb('POST /devices/5/access/', { lateMs: 1000 })
  void saveAccess('a', ['5'], new Date(Date.now() + 86_400_000))
  const saved = saveAccess('a', ['5'], undefined)
  await vi.advanceTimersByTimeAsync(100)
  server.disturb('GET /devices/', { status: 500 }, 9)
  await useStore.getState().removeUser('3')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await saved).toBe(true)
  expect(server.records.devices[1]!.grants.map(({ account }) => account)).toEqual([1, 2])
})

test.each([
  [90, 90],
  [30, 60],
])('whoever has 60 days and comes to a list that ends in %i has %i', async (listDays, days) => {
  const server = await signInSara()
  const inDays = (count: number) => new Date(Date.now() + count * 86_400_000).toISOString()
  const neda = server.records.devices[1]!.grants[2]!
  neda.valid_until = inDays(60)
  await useStore.getState().fetchAll()
  const list = { id: 'a', name: 'Guests', memberIds: [], doorIds: ['5'], expiresAt: inDays(listDays) }
  const until = inDays(days)
  usePeopleLists.setState({ lists: [list] })
  const added = addToList(list, useStore.getState().users.find(({ id }) => id === '3')!)
  await vi.advanceTimersByTimeAsync(9000)
  await added
  expect(neda.valid_until).toBe(until)
})

test('whoever comes to a list just before it gets another end has that one', async () => {
  const server = await signInSara()
  const inDays = (count: number) => new Date(Date.now() + count * 86_400_000)
  const list = { id: 'a', name: 'Guests', memberIds: [], doorIds: ['4'], expiresAt: inDays(30).toISOString() }
  usePeopleLists.setState({ lists: [list] })

  server.disturb('POST /devices/4/access/', { lateMs: 1000 })
  void addToList(list, useStore.getState().users.find(({ id }) => id === '3')!)
  const end = inDays(60)
  const saved = saveAccess('a', ['4'], end)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await saved).toBe(true)
  const neda = server.records.devices[0]!.grants.find(({ account }) => account === 3)
  expect(neda?.valid_until).toBe(end.toISOString())
})

test('whoever doesn’t get a list’s access isn’t on it: no later “Save” would let them in', async () => {
  const server = await signInSara()
  const list = { id: 'a', name: 'Guests', memberIds: [], doorIds: ['4'] }
  usePeopleLists.setState({ lists: [list] })
  server.disturb('POST /devices/4/access/', { status: 500 })
  const added = addToList(list, useStore.getState().users.find(({ id }) => id === '3')!)
  await vi.advanceTimersByTimeAsync(9000)
  await added
  expect(usePeopleLists.getState().lists).toEqual([list])
})

test.each<[string, string[], typeof addToList, string]>([
  ['their list is saved', [], ({ id }) => saveAccess(id, ['4'], undefined).then(() => {}), 'Guests saved'],
  ['they come to a list', ['4'], addToList, 'Neda Karimi removed'],
])('whoever is still being removed when %s stays out, and nobody reads otherwise', async (...row) => {
  const [, doorIds, change, told] = row
  const server = await signInSara()
  const list = { id: 'a', name: 'Guests', memberIds: ['3'], doorIds }
  usePeopleLists.setState({ lists: [list] })
  const neda = useStore.getState().users.find(({ id }) => id === '3')!

  server.disturb('DELETE /devices/5/access/3/', { lateMs: 3000 })
  void useStore.getState().removeUser('3')
  void change(list, neda)
  await vi.advanceTimersByTimeAsync(4000)
  expect(server.records.devices.map(({ grants }) => grants.some(({ account }) => account === 3))).toEqual([
    false,
    false,
  ])
  expect(useStore.getState().toast).toBe(told)
})
