import { beforeEach, expect, test } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { newHome, type Server } from '../../../../simulator/test-world'
import { useStore } from '../../device-store'

let server: Server

beforeEach(async () => {
  server = newHome().server
  await signInApp(server, '989121110001')
  await useStore.getState().fetchAll()
})

const HOURS = [{ days: 127, start: 1380, end: 420 }]
const NOT_SAVED = 'Could not save the alarm hours. Try again.'

test.each([
  [{ status: 409, body: { detail: 'door_unknown' } }, 'door_unknown', NOT_SAVED],
  [{ status: 403, body: { detail: 'door_open' } }, 'failed', NOT_SAVED],
  [{ status: 400, body: { detail: 'outside_hours', error: 'Not at night.' } }, 'failed', 'Not at night.'],
  ['maintenance page', 'failed', NOT_SAVED],
  [{ status: 204 }, undefined, undefined],
  ['lose answer', undefined, undefined],
] as const)('where the server answers %j, arming says "%s" and hours "%s"', async (fault, arming, hours) => {
  server.disturb('POST /devices/4/door-arm/', fault)
  expect(await useStore.getState().setDoorArmed('4', true)).toBe(arming)
  server.disturb('POST /devices/4/door-arm-hours/', fault)
  expect(await useStore.getState().setDoorArmHours('4', HOURS)).toBe(hours)
})
