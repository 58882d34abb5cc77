import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { whenRestored } from '@/lib/saved-store'
import { household } from '../../simulator/server'
import { newAccount } from '../../simulator/server/accounts'
import { personAt } from '../../simulator/server/ask'
import { newHome, type Server } from '../../simulator/test-world'

const OMID = '989123334455'

let server: Server

beforeEach(() => {
  server = newHome(household).server
})

/** Omid has empty houses, which the server names first. */
async function startApp(...names: string[]) {
  const { id } = newAccount(server, { phone: OMID, first_name: 'Omid' })
  const members = [{ account: id, role: 'owner' as const, can_invite_members: true }]
  server.records.houses.unshift(...names.map((name, i) => ({ id: 90 + i, name, address: '', members })))
  const sara = await personAt(server, '989121110001')
  const invite = () => sara.send('POST', '/devices/4/access/', { user_id: id, role: 'user' })
  return { ...(await startAgain()), invite }
}

/** With what the phone has kept. */
async function startAgain() {
  vi.resetModules()
  const { useStore } = await import('./device-store')
  const { createHouse, selectedHouse, syncHouse, useHouseStore } = await import('./house-store')
  await whenRestored(useHouseStore)
  await signInApp(server, OMID)
  await useStore.getState().hydrateCache()
  return {
    load: () => Promise.all([useStore.getState().fetchAll(), syncHouse()]),
    make: (name: string) => createHouse({ name }),
    choose: useHouseStore.getState().select,
    shown: () => selectedHouse()?.name,
  }
}

test.each(['GET /houses/', 'GET /devices/'])(
  'the first doors show, also where %s is answered last',
  async late => {
    const app = await startApp('Villa')
    await app.invite()
    const answer = server.hold(late)
    const load = app.load()
    await vi.advanceTimersByTimeAsync(1000)
    answer()
    await load
    expect(app.shown()).toBe('Yas Alley')
  },
)

test.each([
  [['Villa'], 'Yas Alley'],
  [['Villa', 'Cabin'], 'Villa'],
])('whoever has chosen the first of %j sees %s once they get doors', async (names, shown) => {
  const app = await startApp(...names)
  await app.load()
  app.choose(90)
  await app.invite()
  await app.load()
  expect(app.shown()).toBe(shown)
})

test('a house that is made beside one with doors stays in front, also after a start', async () => {
  const app = await startApp()
  await app.invite()
  await app.load()
  await app.make('Villa')
  await app.load()
  expect(app.shown()).toBe('Villa')

  const later = await startAgain()
  await later.load()
  expect(later.shown()).toBe('Villa')
})
