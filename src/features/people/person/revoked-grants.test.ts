import { expect, test } from 'vitest'
import { person } from '@/model/records/test-people'
import { termsOf, withRevoked } from './revoked-grants'

test.each([
  ['viewer', 'viewer'],
  ['user', 'user'],
  ['owner', 'user'],
] as const)('access that was taken from a %s is given back as that of a %s', (before, after) => {
  expect(termsOf(person('7', ['5'], { roleByModule: { 5: before } }), '5').role).toBe(after)
})

test('somebody whom no list holds any more stays, without access, while their page is open', () => {
  const before = person('7', ['5'], { canManage: { 5: true } })
  expect(withRevoked(undefined, { 5: before })).toMatchObject({ id: '7', access: [], canManage: { 5: true } })
  expect(withRevoked(undefined, {})).toBeUndefined()
})
