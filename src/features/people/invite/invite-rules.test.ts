import { expect, test, vi } from 'vitest'
import type { AccessHours } from '@/model/access-hours'
import { scopeOf } from '@/model/people-rules/invite-rights'
import { endpointsInScope } from '@/model/records/endpoint-labels'
import { testDoor, testHub } from '@/model/records/test-hub'
import {
  deriveAccess,
  firstProblemField,
  invitedNumber,
  inviteProblems,
  inviteTargets,
  tickDoor,
} from './invite-rules'

const entrance = testDoor(1, 'entrance', 0)
const gate = testDoor(2, 'parking', 1)
const car = testDoor(3, 'car', 10)

/** The chosen doors of a hub, by their numbers. */
const rows = (hub: ReturnType<typeof testHub>, ...doors: number[]) =>
  hub.endpoints.flatMap(endpoint => (doors.includes(endpoint.endpointId) ? { endpoint, module: hub } : []))

test.each([
  ['the entrance of a hub with a garage', [entrance, gate], {}, [1], 'main'],
  ['its garage', [entrance, gate], {}, [2], 'garage'],
  ['all of it', [entrance, gate, car], {}, [1, 2, 3], 'both'],
  ['the car and the entrance', [entrance, gate, car], {}, [1, 3], 'main'],
  ['a hub without a garage', [entrance, car], {}, [1], undefined],
  [
    'a hub whose garage the inviter may not open',
    [entrance, gate],
    { role: 'user', can_control_garage: false },
    [1],
    'main',
  ],
])('an invitation to %s asks for no more', (_, endpoints, grant, chosen, scope) => {
  const hub = testHub({ endpoints }, grant)
  expect([...deriveAccess(rows(hub, ...chosen))]).toEqual([['4', scope]])
})

test('the form shows every door that a tick will open, and one more press takes them all back', () => {
  const hub = testHub({ endpoints: [entrance, gate, car, testDoor(4, 'parking', 2)] })
  const ungated = testHub({ id: 5, endpoints: [testDoor(5, 'entrance', 0), testDoor(6, 'car', 12)] })
  const offered = [...rows(hub, 1, 2, 3, 4), ...rows(ungated, 5, 6)]
  for (const { module, endpoint } of offered) {
    const ticked = tickDoor(offered, [], endpoint, true)
    const chosen = offered.filter(row => ticked.includes(row.endpoint.id))
    const scope = deriveAccess(chosen).get(module.id)
    expect(chosen.map(row => row.endpoint)).toEqual(endpointsInScope(module, scope && scopeOf(scope)))
    expect(tickDoor(offered, ticked, endpoint, false)).toEqual([])
  }
})

test('hours go along for the chosen doors only, and an alarm only where there are hours', () => {
  const hub = testHub({ endpoints: [entrance, gate], hours_version: 1, sensor_endpoint: 1 })
  const range = { days: 31, start: 540, end: 1020 }
  const hours: AccessHours = { 1: { same_as: '2' }, 2: [range] }
  const alarm = { 4: true }
  expect(inviteTargets(rows(hub, 1), { 4: hours }, alarm).targets).toEqual([
    { moduleId: '4', scope: 'main', hours: { 1: [range] }, alarmOutside: true },
  ])
  expect(inviteTargets(rows(hub, 1), {}, alarm).targets).toEqual([{ moduleId: '4', scope: 'main' }])
  const wrong = inviteTargets(rows(hub, 2), { 4: { 2: [{ ...range, end: 540 }] } }, {})
  expect(wrong.issue?.code).toBe('same_time')
})

test('a form speaks of a field once the person has left it, and sends them to the first problem', () => {
  const empty = { name: ' ', phone: '', doors: 0 }
  const judged = { name: true, phone: true, doors: true }
  expect(inviteProblems(empty, { ...judged, name: false, doors: false })).toEqual({
    phone: 'invite.err.phone',
  })
  expect(firstProblemField(inviteProblems(empty, judged))).toBe('name')
  expect(firstProblemField(inviteProblems({ name: 'Omid', phone: '0912111', doors: 0 }, judged))).toBe(
    'phone',
  )
  expect(inviteProblems({ name: 'Omid', phone: '۰۹۱۲ ۱۱۱ ۰۰۰۹', doors: 1 }, judged)).toEqual({})
  expect(invitedNumber('۰۹۱۲ ۱۱۱-۰۰۰۹')).toBe('09121110009')
})

test('where numbers have country codes, the form says what is missing', async () => {
  vi.resetModules()
  const { facts } = await import('@/platform')
  facts.applicationId = 'app.zemi.store'
  const { inviteProblems } = await import('./invite-rules')
  const problem = (phone: string) =>
    inviteProblems({ name: 'Omid', phone, doors: 1 }, { name: true, phone: true, doors: true }).phone
  expect([problem(''), problem('+44'), problem('+447911123456')]).toEqual([
    'invite.err.phoneRequired',
    'login.error.phoneLength',
    undefined,
  ])
})
