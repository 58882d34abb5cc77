import { expect, test, vi } from 'vitest'
import { nativeUnlockBridge } from './native-unlock-module'

test('a build without the native part has an answer for everything', async () => {
  const none = nativeUnlockBridge(null)
  expect(none.NATIVE_ACCOUNT_KEYS_SUPPORTED || none.NFC_TAGS_SUPPORTED).toBe(false)
  expect(none.nativeLeaseFresh()).toBeNull()
  expect(none.drainPendingUnlocks()).toEqual([])
  expect(none.placedWidgetCount()).toBe(0)
  expect([none.nfcStatus(), none.nfcLaunchAllowed()]).toEqual(['unsupported', 'unknown'])
  expect([none.setCredentialKey('k'), none.setWidgetState(null), none.setNfcTags('')]).toEqual([
    false,
    false,
    false,
  ])
  expect(() => none.setDoors({})).not.toThrow()
  await expect(none.nativeUnlock('a1b2c3d4')).rejects.toThrow('Native unlock not available in this build')
  await expect(none.nfcReadTag()).rejects.toThrow('unsupported')
})

test('an older part is cleared piece by piece, up to the first failure', () => {
  const clearPrimaryTarget = vi.fn()
  const setUnlockLease = vi.fn()
  const old = nativeUnlockBridge({ clearPrimaryTarget, setUnlockLease })
  old.clearNativeAccountState()
  expect(setUnlockLease).toHaveBeenCalledWith(0)

  clearPrimaryTarget.mockImplementation(() => {
    throw new Error('gone')
  })
  old.clearNativeAccountState()
  expect(setUnlockLease).toHaveBeenCalledOnce()
})

test('values are handed over in the order and form that the native part knows', async () => {
  const unlock = vi.fn(async () => 'ok')
  const setDoors = vi.fn()
  const bridge = nativeUnlockBridge({
    unlock,
    setDoors,
    placedWidgetCount: () => '2',
    nfcStatus: () => 'broken',
  })
  expect(await bridge.nativeUnlock('a1b2c3d4')).toBe('ok')
  expect(unlock).toHaveBeenCalledWith('a1b2c3d4', null, null, 12_000)
  bridge.setDoors({ doors: [] })
  expect(setDoors).toHaveBeenCalledWith('{"doors":[]}')
  expect(bridge.placedWidgetCount()).toBe(2)
  expect(bridge.nfcStatus()).toBe('unsupported')
})

test.each([
  ['tag id was random, then cancelled', 'random'],
  ['NFC is off.', 'off'],
  ['offline', 'failed'],
])('reading a tag fails with "%s"', async (message, word) => {
  const nfcReadTag = async () => {
    throw new Error(message)
  }
  await expect(nativeUnlockBridge({ nfcReadTag }).nfcReadTag()).rejects.toThrow(new Error(word))
})
