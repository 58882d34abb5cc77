import { expect, test } from 'vitest'
import { person } from '@/model/records/test-people'
import { stepsForAll } from './list-changes'

const END = '2026-03-08T10:00:00Z'

test.each<[string, string | null, boolean, string[]]>([
  ['an end, which nobody with access for good gets', END, false, ['end ends', 'end over', 'give new']],
  ['no end, as before', null, false, ['end over', 'give new']],
  ['no end any more', null, true, ['end ends', 'end good', 'end over', 'give new']],
])('a list with %s', (_, until, isEndChanged, steps) => {
  const members = [
    person('ends', ['1'], { accessUntil: { 1: '2026-03-02T10:00:00Z' } }),
    person('good', ['1']),
    person('over', ['1'], { accessUntil: { 1: '2026-02-02T10:00:00Z' }, expiredAccess: ['1'] }),
    person('new', ['2']),
  ]
  const plan = stepsForAll(members, ['1'], until, isEndChanged)
  expect(plan.map(({ is, personId }) => `${is} ${personId}`)).toEqual(steps)
})
