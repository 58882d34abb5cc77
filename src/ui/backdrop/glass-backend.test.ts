import { expect, test } from 'vitest'
import { resolveGlassImpl } from './glass-backend'

const all = { hasBackdropFilter: true, hasGlassEffect: true, hasBlur: true, liquidAvailable: () => true }

test.each([
  [{ os: 'android' }, 'blur'],
  [{ os: 'android', hasBlur: false }, 'none'],
  [{ os: 'ios' }, 'liquid'],
  [{ os: 'ios', liquidAvailable: () => false }, 'blur'],
  [{ os: 'web' }, 'css'],
  [{ os: 'web', hasBackdropFilter: false }, 'none'],
  [{ os: 'windows' }, 'none'],
])('%o draws its glass with "%s"', (phone, backend) => {
  expect(resolveGlassImpl({ ...all, ...phone })).toBe(backend)
})
