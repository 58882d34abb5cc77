import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../simulator/phone/device'
import { savedRecord, savedText } from './saved-record'

const KEY = 'numbers'
const numbers = () =>
  savedRecord(KEY, stored =>
    Array.isArray(stored) ? stored.filter(item => typeof item === 'number') : undefined,
  )

beforeEach(() => {
  vi.useFakeTimers()
  phone.reset()
})

test.each([
  ['nothing', null, undefined],
  ['its record', '[1,2]', [1, 2]],
  ['one of an older app', '[1,"2"]', [1]],
  ['another kind of value', '{"a":1}', undefined],
  ['broken text', '[1,', undefined],
])('a phone that holds %s', async (_, text, record) => {
  if (text !== null) phone.shelf.setItem(KEY, text)
  expect(await numbers().read()).toEqual(record)
})

test('changes take effect in the order in which they were made, however slow the phone is', async () => {
  const record = numbers()
  phone.fault('storage', 'late before', { times: 2, ms: 5000 })
  record.write([1])
  record.clear()
  record.update((held = []) => [...held, 2])
  record.update((held = []) => [...held, 3])
  const read = record.read()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await read).toEqual([2, 3])
})

test('a record that can’t be read now is not replaced, and holds nobody up', async () => {
  phone.shelf.setItem(KEY, '[1]')
  const record = numbers()
  phone.fault('storage', 'fail before')
  await expect(record.update(() => [2])).rejects.toThrow('storage failed')
  await record.update((held = []) => [...held, 3])
  expect(phone.shelf.getItem(KEY)).toBe('[1,3]')
})

test('a text lies on the phone as it stands', async () => {
  await savedText('word').write('42 "ja"')
  expect(phone.shelf.getItem('word')).toBe('42 "ja"')
  expect(await savedText('word').read()).toBe('42 "ja"')
})
