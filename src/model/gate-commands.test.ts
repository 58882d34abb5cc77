import { expect, test } from 'vitest'
import { base64ToBytes } from '@/lib/bytes'
import type { Endpoint } from './endpoint'
import { endpointCmd, parkingCmd } from './gate-commands'

const endpoint = (fields: Partial<Endpoint>): Endpoint => ({
  id: '7:1',
  moduleId: '7',
  endpointId: 1,
  kind: 'parking',
  label: '',
  storedLabel: '',
  action: 2,
  order: 0,
  ...fields,
})
const bytesOf = (command: string | null) => command && [...base64ToBytes(command)]

test('a gate is opened with its open button, for at least 300 ms', () => {
  const gate = endpoint({
    config: { pulseMs: 100 },
    buttons: [
      { action: 1, role: 'close' },
      { action: 3, role: 'open' },
    ],
  })
  expect(bytesOf(endpointCmd({ myCanGarage: true }, gate))).toEqual([3, 0x01, 0x2c, 0x80, 0, 0])
  expect(endpointCmd({ myCanGarage: false }, gate)).toBeNull()
})

test("a module's first gate on a remote button is taken", () => {
  const endpoints = [
    endpoint({ kind: 'entrance', action: 0 }),
    endpoint({ action: 0 }),
    endpoint({ action: 4 }),
  ]
  const module = { myCanGarage: true, garage: { pulseMs: 1000 }, endpoints }
  expect(bytesOf(parkingCmd(module))).toEqual([4, 0x03, 0xe8, 0x80, 0, 0])
  expect(parkingCmd({ ...module, endpoints: [] })).toBeNull()
})
