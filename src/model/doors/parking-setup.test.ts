import { expect, test } from 'vitest'
import type { EndpointRecord, OwnerRecord } from '../records/device-record'
import { testDoor, testHub } from '../records/test-hub'
import {
  BUNDLED_PARKING_RECEIVER,
  type ReceiverProfileRecord,
  receiverProfileFromDto,
  validReceiverProfile,
} from './parking-receivers'
import { currentParkingTarget } from './parking-setup'

const sent: ReceiverProfileRecord = {
  slug: 'r1',
  revision: 1,
  model_name: 'R1',
  min_firmware: 5,
  pulse_ms: 300,
  repeat: 1,
  gap_ms: 50,
  image_url: 'https://example.com/r1.webp',
  button_x: 0,
  button_y: 1,
  instruction_fa: 'بزنید',
  instruction_en: 'Press',
  exit_instruction_fa: 'صبر کنید',
  exit_instruction_en: 'Wait',
}

test.each<{ change: object; isValid: boolean }>([
  { change: {}, isValid: true },
  { change: { pulse_ms: 299 }, isValid: false },
  { change: { pulse_ms: '500' }, isValid: false },
  { change: { repeat: 11 }, isValid: false },
  // Also where nothing is repeated.
  { change: { gap_ms: 0 }, isValid: false },
  { change: { min_firmware: 4 }, isValid: false },
  { change: { button_x: 1.2 }, isValid: false },
  { change: { indicator_x: 0.5 }, isValid: true },
  { change: { indicator_x: 0.5, indicator_y: 7 }, isValid: false },
  { change: { instruction_fa: '' }, isValid: false },
  { change: { exit_instruction_en: null }, isValid: false },
])('a receiver with $change is sound: $isValid', ({ change, isValid }) => {
  expect(validReceiverProfile(receiverProfileFromDto({ ...sent, ...change }))).toBe(isValid)
})

test('the built-in receiver is sound', () => {
  expect(validReceiverProfile(BUNDLED_PARKING_RECEIVER)).toBe(true)
})

test.each<{
  change: string
  door?: Partial<EndpointRecord>
  grant?: Partial<OwnerRecord>
  hub?: string
  userId?: number
  isCurrent: boolean
}>([
  { change: 'nothing', isCurrent: true },
  { change: 'another button', door: { action: 3 }, isCurrent: false },
  { change: 'another button and back', door: { actuation_revision: 2 }, isCurrent: false },
  { change: 'another kind of door', door: { kind: 'entrance' }, isCurrent: false },
  { change: 'another hub under its number', hub: 'B1B2C3D4', isCurrent: false },
  { change: 'a member of the house', grant: { role: 'user', can_control_garage: true }, isCurrent: false },
  { change: 'another account', userId: 2, isCurrent: false },
])(
  'after $change the gate can still be set up: $isCurrent',
  ({ door, grant, hub, userId = 1, isCurrent }) => {
    const endpoints = [{ ...testDoor(52, 'parking', 2), ...door }]
    const module = testHub({ endpoints, ...(hub && { device_id: hub }) }, grant)
    const target = {
      accountId: 1,
      moduleId: '4',
      canonicalId: 'A1B2C3D4',
      endpointId: 52,
      action: 2,
      mappingRevision: 0,
    }
    expect(currentParkingTarget(target, userId, [module]) !== undefined).toBe(isCurrent)
  },
)
