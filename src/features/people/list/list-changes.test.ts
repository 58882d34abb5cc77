import { expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { door, gate, hub, person } from '@/model/records/test-people'
import { useStore } from '@/store/device-store'
import { usePeopleLists } from '@/store/people-notes/people-lists'
import { createHome } from '../../../../simulator/home'
import { phone } from '../../../../simulator/phone/device'
import { addToList, saveAccess, stepsForAll, whoStays } from './list-changes'

const END = '2026-03-08T10:00:00Z'

test.each<[string, string | null, string | null, string[], string[]]>([
  ['an end', null, END, ['end ends', 'end over', 'give new'], ['good']],
  ['no end, as before', null, null, ['end over', 'give new'], ['ends']],
  ['no end any more', END, null, ['end ends', 'end good', 'end over', 'give new'], []],
])('a list with %s names whose access it leaves as it is', (_, expiresAt, until, steps, keepers) => {
  const roleByModule = { 1: 'user' } as const
  const members = [
    person('ends', ['1'], { roleByModule, accessUntil: { 1: '2026-03-02T10:00:00Z' } }),
    person('good', ['1'], { roleByModule }),
    person('over', ['1'], {
      roleByModule,
      accessUntil: { 1: '2026-02-02T10:00:00Z' },
      expiredAccess: ['1'],
    }),
    person('new', ['2'], { roleByModule: { 2: 'user' } }),
  ]
  const hubs = [hub(1, [door(11), gate(12)]), hub(2, [door(21)])]
  const list = { id: 'a', name: 'Cleaners', memberIds: [], doorIds: ['1'], expiresAt }
  const plan = stepsForAll(list, members, ['1'], until)
  expect(plan.map(({ is, personId }) => `${is} ${personId}`)).toEqual(steps)

  const beingLetIn = person('now', ['1'])
  const staying = (picked: string[]) =>
    whoStays(list, [...members, beingLetIn], { hubs, picked, until }).map(({ id }) => id)
  expect(staying(['1'])).toEqual(keepers)
  for (const { accessScope } of members) accessScope['1'] = { canDoor: false, canGarage: true }
  expect(staying(['1']), 'who may open the gate alone').toEqual([...new Set([...keepers, 'good'])])
  expect(staying([])).toEqual(['ends', 'good'])
})

async function signInSara() {
  vi.useFakeTimers()
  const { server, world } = createHome()
  phone.join(world)
  await signInApp(server, '989121110001')
  await useStore.getState().fetchAll()
  return server
}

test.each<[string, (id: string) => unknown]>([
  ['removed', id => useStore.getState().removeUser(id)],
  ['taken off the list', id => usePeopleLists.getState().removeMember('a', id)],
])('who is %s while others still get its access stays out', async (_way, leave) => {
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

test('who saves a list again before it is saved gives everybody what they chose last', async () => {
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

test('who is removed while a list is saved twice stays out, also where no load tells of that', async () => {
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

test.each<[string, typeof addToList, string]>([
  ['their list is saved', ({ id }) => saveAccess(id, ['4'], undefined).then(() => {}), 'Guests saved'],
  ['they come to a list', addToList, 'Neda Karimi removed'],
])('who is still being removed when %s stays out, and nobody reads otherwise', async (_, change, told) => {
  const server = await signInSara()
  const list = { id: 'a', name: 'Guests', memberIds: ['3'], doorIds: ['4'] }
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
