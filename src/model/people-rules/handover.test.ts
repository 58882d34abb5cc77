import { expect, test } from 'vitest'
import { door, house, hub, person } from '../records/test-people'
import { handoverDeviceLabel, handoverModules, handoverTakesHouse, removalFollowUp } from './handover'

const mine = { myRole: 'owner' } as const
const modules = [hub(1, [], mine), hub(2, [], mine), hub(3, [], mine), hub(4, [])]

test('ownership passes for my hubs that the person can open now, and the house with the last of them', () => {
  const heir = person('5', ['1', '2', '3', '4'], { expiredAccess: ['2'], roleByModule: { 3: 'owner' } })
  expect(handoverModules(heir, modules).map(module => module.id)).toEqual(['1'])

  const home = house({ my_role: 'owner' })
  expect(handoverTakesHouse(modules, home, ['1', '2'])).toBe(false)
  expect(handoverTakesHouse(modules, home, ['1', '2', '3'])).toBe(true)
  expect(handoverTakesHouse(modules, house(), ['1', '2', '3'])).toBe(false)
  expect(handoverTakesHouse([hub(4, [])], home, [])).toBe(false)
})

test('a hub is told apart by its own name, unless that is the name of its door', () => {
  expect(handoverDeviceLabel(hub(1, [door(7)], { name: 'Yard ' }))).toBe('Yard (Door 7)')
  expect(handoverDeviceLabel(hub(1, [door(7)], { name: 'Door 7' }))).toBe('Door 7')
})

test('after a removal the user hears what the person can still open', () => {
  const member = { user: { id: 5 }, role: 'member' as const, owned_devices: [{ name: 'Yard' }, { name: '' }] }
  expect(removalFollowUp('Sara', [], undefined)).toBeUndefined()
  expect(removalFollowUp('Sara', ['A', 'B'], member)?.vars.doors).toBe('A · B')
  expect(removalFollowUp('Sara', [], member)).toEqual({
    key: 'person.stillInHouse',
    vars: { name: 'Sara', doors: 'Yard' },
  })
  expect(removalFollowUp('Sara', [], { ...member, owned_devices: [] })?.key).toBe(
    'person.stillInHouse.noDoors',
  )
})
