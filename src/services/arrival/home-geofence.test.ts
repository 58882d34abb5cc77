/*
 * Checks with the simulated phone which crossings of a leftover region are recorded, and that
 * stopping unwatches it.
 */
import { expect, test } from 'vitest'
import { phone } from '../../../simulator/phone/device'

test('a region that an older app has left watched is told of without a screen, until the app ends it', async () => {
  phone.reset()
  phone.regions.started = { 'zemi-geofence': { name: 'home', lat: 35.7, lng: 51.4, radius: 150 } }
  // Importing the module defines the task, so this must come before the first crossing.
  const { stopGeofence } = await import('./home-geofence')
  await phone.regions.cross('in')
  expect(phone.shelf.getItem('zemi-hf-armed')).toBeNull()
  await phone.regions.cross('out')
  expect(phone.shelf.getItem('zemi-hf-armed')).toBe('1')
  await stopGeofence()
  expect(phone.regions.started).toEqual({})
})
