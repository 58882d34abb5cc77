import { expect, test, vi } from 'vitest'
import { testDoor, testHub } from '@/model/records/test-hub'
import { phone } from '../../../simulator/phone/device'
import { buildNativeTable, defaultTagName, doorOf, isRandomUid, nfcDoors, useNfcTags } from './nfc-tag-store'

const tag = (uid: string, name = uid, endpointKey = '4:41') => ({
  uid,
  name,
  moduleId: '4',
  endpointKey,
  createdAt: 0,
})

test('a tag opens the last door that it was bound to, and a new one gets the first free name', () => {
  const { upsert, rename, remove } = useNfcTags.getState()
  for (const uid of ['A', 'B', 'C']) upsert(tag(uid))
  upsert(tag('A', 'Tag 1', '4:42'))
  rename('C', 'Tag 3')
  remove('B')
  const { tags } = useNfcTags.getState()
  expect(tags).toEqual([tag('C', 'Tag 3'), tag('A', 'Tag 1', '4:42')])
  expect(defaultTagName(tags)).toBe('Tag 2')
})

test.each([
  ['08a1b2c3', true],
  ['08A1B2', false],
  ['04A1B2C3', false],
  ['08A1B2C3D4E5F6', false],
])('%s is a number that changes at each touch: %s', (uid, isRandom) => {
  expect(isRandomUid(uid)).toBe(isRandom)
})

test('tags open main doors and gates that their person may open, and nothing else that shares a number', () => {
  const endpoints = [
    testDoor(42, 'parking', 1),
    testDoor(41, 'entrance', 0),
    testDoor(43, 'ac', 0),
    testDoor(44, 'car', 10),
  ]
  const hub = testHub({ endpoints })
  expect(nfcDoors([hub]).map(({ endpoint }) => endpoint.id)).toEqual(['4:41', '4:42'])
  const asGuest = testHub({ endpoints }, { role: 'user', can_control_garage: false })
  expect(doorOf(tag('A', 'A', '4:42'), [asGuest])).toBeNull()

  const tags = [tag('A'), tag('B', 'B', '4:42')]
  const table = (...args: Parameters<typeof buildNativeTable>) => JSON.parse(buildNativeTable(...args))
  expect(table(tags, [hub], { a1b2c3d4: 'C0:DE' }, true).tags).toMatchObject([
    { uid: 'A', lockId: 'A1B2C3D4', deviceId: 'C0:DE', cmd: null, parking: false },
    { uid: 'B', cmd: btoa('\x01\x01\xf4\x80\0\0'), parking: true },
  ])
  expect(table(tags, [asGuest], {}, true).tags).toHaveLength(1)
  expect(table(tags, [hub], {}, false)).toMatchObject({
    v: 2,
    tags: [],
    labels: { busy: expect.any(String) },
  })
})

test('tags of an older app are forgotten', async () => {
  const state = { ownerId: 1, tags: [tag('A')] }
  phone.shelf.setItem('zemi-nfc-tags', JSON.stringify({ state, version: 1 }))
  vi.resetModules()
  const fresh = await import('./nfc-tag-store')
  const { whenRestored } = await import('@/lib/saved-store')
  await whenRestored(fresh.useNfcTags)
  expect(fresh.useNfcTags.getState()).toMatchObject({ ownerId: null, tags: [] })
})

test('a person keeps their tags also where the phone reads them only after the start', async () => {
  vi.useFakeTimers()
  const state = { ownerId: 1, tags: [tag('A')] }
  phone.shelf.setItem('zemi-nfc-tags', JSON.stringify({ state, version: 2 }))
  const { getItem } = phone.shelf
  const read = vi.spyOn(phone.shelf, 'getItem').mockImplementation(key => {
    if (key === 'zemi-nfc-tags') throw new Error('busy')
    return getItem(key)
  })
  vi.resetModules()
  const fresh = await import('./nfc-tag-store')
  await vi.advanceTimersByTimeAsync(10_000)
  fresh.useNfcTags.getState().resetFor(1)
  read.mockRestore()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(fresh.useNfcTags.getState()).toMatchObject(state)
  vi.useRealTimers()
})
