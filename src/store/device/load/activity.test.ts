import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import type { Store } from '@/store/test-store'
import { household } from '../../../../simulator/server'
import { newHome, type Server } from '../../../../simulator/test-world'

const feed = (hub: number) => `GET /devices/${hub}/events/`

let server: Server

beforeEach(() => {
  server = newHome(household).server
  // Two pages at the building, one at the garage.
  addUnlocks(4, 25)
})

function addUnlocks(device: number, count: number) {
  const { events } = server.records
  for (let i = 0; i < count; i++) {
    const at = new Date(Date.now() - i * 60_000).toISOString()
    const template = events.find(({ event_type }) => event_type === 'door_unlock')!
    events.push({ ...template, id: 1000 + events.length, device, created_at: at })
  }
}

async function startStore(duringLoad?: (store: Store) => Promise<void>) {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  await signInApp(server, '989121110001')
  const load = useStore.getState().fetchAll()
  await duringLoad?.(useStore)
  await load
  const rowsOf = (hub: number) =>
    useStore.getState().activity.filter(({ moduleId }) => moduleId === String(hub)).length
  return { store: useStore, rowsOf }
}

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

test('a hub that doesn’t answer keeps its rows, and the others get theirs', async () => {
  const { store, rowsOf } = await startStore()
  const before = [rowsOf(4), rowsOf(5)]
  addUnlocks(4, 1)
  addUnlocks(5, 1)
  server.disturb(feed(4), 'lose')
  server.disturb('GET /users/invites/', 'lose')
  server.disturb('GET /devices/events/mine/', 'lose')
  const { invites, myEvents } = store.getState()
  await store.getState().fetchAll()
  expect([rowsOf(4), rowsOf(5)]).toEqual([before[0], before[1]! + 1])
  expect(store.getState().invites).toBe(invites)
  expect(store.getState().myEvents).toBe(myEvents)
})

test('the next page comes from the hubs that have one, and again from one that didn’t answer', async () => {
  const { store, rowsOf } = await startStore()
  expect(rowsOf(4)).toBe(20)
  const asked = server.seen(feed(5)).length
  server.disturb(feed(4), 'lose')
  expect(await store.getState().loadMoreActivity()).toBe('failed')
  expect(store.getState()).toMatchObject({ activityPage: 1, activityMore: true, activityLoadingMore: false })

  await store.getState().loadMoreActivity()
  expect(server.seen(feed(4)).at(-1)?.query).toBe('?feed=1&page=2')
  expect(server.seen(feed(5))).toHaveLength(asked)
  expect(rowsOf(4)).toBe(27)
  expect(store.getState()).toMatchObject({ activityPage: 2, activityMore: false })
})

test('whoever reads further down keeps the place when the first page comes anew, unless there is a gap', async () => {
  const { store, rowsOf } = await startStore()
  await store.getState().loadMoreActivity()
  expect(rowsOf(4)).toBe(27)
  await passed(60_000)
  addUnlocks(4, 1)
  await store.getState().fetchAll()
  expect(rowsOf(4)).toBe(28)
  const asked = server.seen(feed(4)).length
  await store.getState().loadMoreActivity()
  expect(server.seen(feed(4))).toHaveLength(asked)

  await passed(3_600_000)
  addUnlocks(4, 21)
  await store.getState().fetchAll()
  expect(rowsOf(4)).toBe(20)
})

test('a door that is used a lot seems at no time to have stayed shut', async () => {
  const { store } = await startStore()
  const { withoutGaps } = await import('./feeds')
  const hubsShown = () => {
    const { activity, modules } = store.getState()
    return new Set(withoutGaps(activity, modules).map(({ moduleId }) => moduleId))
  }
  // The garage was last used before the building's first page begins.
  await passed(3_600_000)
  addUnlocks(4, 25)
  await store.getState().fetchAll()
  expect(hubsShown()).toEqual(new Set(['4']))
  while (store.getState().activityMore) await store.getState().loadMoreActivity()
  expect(hubsShown()).toContain('5')
})

test('pulled down, the list also finds what a phone has told late', async () => {
  const { store, rowsOf } = await startStore()
  await store.getState().loadMoreActivity()
  const oldest = server.records.events.at(-1)!
  server.records.events.push({ ...oldest, id: 5000 })
  await store.getState().refresh()
  await store.getState().loadMoreActivity()
  expect(rowsOf(4)).toBe(28)
})

test('a list whose first page is on its way asks for none beside it', async () => {
  const answer = server.hold(feed(4))
  await startStore(async store => {
    await passed()
    expect(server.seen(feed(4))).toHaveLength(1)
    expect(await store.getState().loadMoreActivity()).toBeUndefined()
    answer()
  })
  expect(server.seen(feed(4))).toHaveLength(1)
})

test('a page that was asked for before a full load comes too late', async () => {
  const { store, rowsOf } = await startStore()
  const answer = server.hold(feed(4))
  const more = store.getState().loadMoreActivity()
  await passed()
  await store.getState().fetchAll()
  answer()
  await more
  expect(rowsOf(4)).toBe(20)
  expect(store.getState()).toMatchObject({ activityPage: 1, activityMore: true, activityLoadingMore: false })
})

test('with a hundred hubs their logs leave the line free for a hold', async () => {
  const { store } = await startStore()
  const [template] = server.records.devices
  for (let id = 6; id <= 100; id++)
    server.records.devices.push({ ...template!, id, device_id: id.toString(16).padStart(8, '0') })
  server.disturb('*', { lateMs: 50 }, 200)
  const load = store.getState().fetchAll()
  let most = 0
  for (let ms = 0; ms < 2500; ms += 10) {
    await passed(10)
    most = Math.max(most, server.requests.filter(({ status }) => status === null).length)
  }
  await load
  expect(server.seen(feed(100))).toHaveLength(1)
  expect(most).toBe(3)
})

test('a door shows its own history, page by page', async () => {
  const { store } = await startStore()
  const history = () => store.getState().endpointActivity
  const load = store.getState().loadEndpointActivity
  const first = load('4:41')
  expect(history()).toMatchObject({ key: '4:41', loading: true, rows: [] })
  await first
  expect(history()).toMatchObject({ page: 1, more: true, loading: false, rows: { length: 20 } })
  server.disturb(feed(4), 'lose')
  expect(await load('4:41')).toBe('failed')
  expect(history()).toMatchObject({ page: 1, more: true, loadingMore: false, rows: { length: 20 } })
  await load('4:41')
  expect(history()).toMatchObject({ page: 2, more: false, rows: { length: 27 } })

  const late = server.hold(feed(4))
  const old = load('4:41', { reset: true })
  await passed()
  await load('5:52')
  late()
  await old
  expect(history()).toMatchObject({ key: '5:52', refreshing: false, rows: { length: 2 } })

  const requests = server.requests.length
  await load('1:door')
  expect(history()).toMatchObject({ key: '1:door', more: false, loading: false, rows: [] })
  expect(server.requests).toHaveLength(requests)
})
