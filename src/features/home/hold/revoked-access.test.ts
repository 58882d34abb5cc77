import { beforeEach, expect, test, vi } from 'vitest'
import { buildUnlockPayload, messageToSign } from '@/protocol/unlock-payload'
import { RESULT_ACCEPTED, RESULT_UNKNOWN_KEY } from '@/protocol/verdicts'
import { loadedStore } from '@/store/test-store'
import { phone } from '../../../../simulator/phone/device'
import { LINK_TIMES } from '../../../../simulator/radio'
import { createSigner } from '../../../../simulator/signer'
import { keyIdOf } from '../../../../simulator/tables'
import { type Home, newHome, seconds } from '../../../../simulator/test-world'

let home: Home
beforeEach(() => {
  vi.resetModules()
  home = newHome()
})

/** Sara's app, open at home. */
async function openApp(bleMode: 'tap' | 'auto') {
  const useStore = await loadedStore(home.server)
  const { useSettings } = await import('@/settings/settings-store')
  const { useAppUnlocked } = await import('@/core/session/app-lock')
  const { startAutoUnlock } = await import('@/services/arrival/auto-unlock')
  const { startHomeScan } = await import('./home-scan')
  useSettings.setState({ bleMode })
  useAppUnlocked.getState().setUnlocked(true)
  /** For another page. What opens doors by itself goes on there. */
  let leaveHome = () => {}
  if (bleMode === 'tap') leaveHome = startHomeScan()
  else startAutoUnlock()
  return { store: useStore, leaveHome }
}

/** Reza's phone. Answers how to try the door with it, over Bluetooth. */
function registerPhone(account: number) {
  const { publicKeyRaw, sign } = createSigner(phone)
  home.server.records.keys.push({
    account,
    key_hash: keyIdOf(publicKeyRaw),
    public_key: Buffer.from(publicKeyRaw).toString('hex'),
    label: '',
    created_at: '2026-01-01T00:00:00Z',
    credential_version: 2,
  })
  return async (hubId: string) => {
    const hub = home.world.hub(hubId)
    const signature = await sign(messageToSign(hub.freshNonce('Reza')))
    return hub.receive(buildUnlockPayload(publicKeyRaw, signature), 'Reza')
  }
}

const CASES = (['tap', 'auto'] as const).flatMap(mode =>
  [5, 38].flatMap(firmware =>
    [1, 2].flatMap(near => [
      { mode, firmware, near, by: 'this phone', within: 15 },
      { mode, firmware, near, by: 'another one', within: 300 },
    ]),
  ),
)

test.each(CASES)(
  'whoever has lost access by $by opens no more after $within s (mode $mode, firmware $firmware, $near near)',
  async ({ mode, firmware, near, by, within }) => {
    const open = registerPhone(2)
    const hubs = [...home.world.hubs.values()]
    for (const [i, hub] of hubs.entries()) {
      hub.network.state = 2
      hub.rssi = i < near ? -60 : null
    }
    const [hub] = hubs
    const [device] = home.server.records.devices
    hub!.firmware = firmware
    device!.ble_fw_version = firmware
    const { store, leaveHome } = await openApp(mode)
    await seconds(60)
    expect(await open(hub!.id)).toBe(RESULT_ACCEPTED)

    const moves = () => hubs.map(({ pulses }) => pulses.length)
    const before = moves()
    if (by === 'this phone') {
      leaveHome()
      await seconds(30)
      void store.getState().removeUser('2')
    } else device!.grants = device!.grants.filter(({ account }) => account !== 2)
    await seconds(within)
    expect(await open(hub!.id)).toBe(RESULT_UNKNOWN_KEY)
    expect(moves()).toEqual(before)
  },
)

test('each hub nearby hears at once of what is changed on another page, and no link stays open', async () => {
  const open = registerPhone(2)
  home.world.radio.times = LINK_TIMES.realistic
  const hubs = [...home.world.hubs.values()]
  for (const hub of hubs) {
    hub.network.state = 2
    hub.firmware = 38
  }
  for (const device of home.server.records.devices) {
    device.ble_fw_version = 38
    const grant = device.grants.find(({ account }) => account === 2)!
    grant.hours = { [device.endpoints[0]!.id]: [{ days: 127, start: 0, end: 1439 }] }
  }
  const opening = openApp('tap')
  await seconds(60)
  const { store, leaveHome } = await opening
  await seconds(60)
  leaveHome()
  await seconds(30)
  // A list that only takes access away needs no new hours.
  for (const id of [4, 5]) home.server.disturb(`GET /devices/${id}/hours_table/`, { status: 500 }, 9)
  for (const { id } of store.getState().modules) void store.getState().toggleAccess('2', id, { on: false })
  await seconds(5)
  for (const hub of hubs) expect(await open(hub.id)).toBe(RESULT_UNKNOWN_KEY)
  expect(hubs.filter(home.world.radio.isConnected)).toEqual([])
})
