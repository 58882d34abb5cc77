import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../simulator/phone/device'
import { type Home, newHome, seconds } from '../../../simulator/test-world'

const SARA = '989121110001'
const REZA = '989121110002' // tries out tags
const TAG = '04A1B2C3D4E5F6'

let home: Home
beforeEach(() => {
  home = newHome()
})

async function startApp() {
  vi.resetModules()
  phone.startApp()
  const { useStore } = await import('@/store/device-store')
  const { syncHouse } = await import('@/store/house-store')
  const { signOut } = await import('@/store/sign-out')
  const { ensureKeyRegistered } = await import('@/ble/ble-index')
  const { useLangStore } = await import('@/i18n/i18n')
  const { useNfcTags } = await import('./nfc-tag-store')
  const { startUnlockTargetSync } = await import('./unlock-targets')
  let stop = () => {}
  return {
    store: useStore,
    tags: useNfcTags,
    lang: useLangStore,
    async signIn(number: string) {
      await signInApp(home.server, number)
      stop = startUnlockTargetSync()
      await ensureKeyRegistered()
      await Promise.all([useStore.getState().fetchAll(), syncHouse()])
      await seconds(1)
    },
    async signOut() {
      signOut()
      stop()
      await seconds(1)
    },
  }
}

/** The commands that each hub has carried out. */
const moves = () => [...home.world.hubs.values()].map(hub => hub.pulses.map(({ opcode }) => opcode))

/** What each widget of the home screen and the tag open, one after the other. */
async function touchAll() {
  const { nativeUnlock } = phone
  const buttons = nativeUnlock.buttons('house').map(
    ({ id }) =>
      () =>
        nativeUnlock.press(id),
  )
  for (const touch of [...buttons, () => nativeUnlock.touchTag(TAG)]) {
    void touch()
    await seconds(20)
  }
}

test('widgets and tags open their doors with the app closed, and nothing after the sign-out', async () => {
  const app = await startApp()
  await app.signIn(REZA)
  app.tags
    .getState()
    .upsert({ uid: TAG, name: 'Key fob', moduleId: '5', endpointKey: '5:52', createdAt: Date.now() })
  await seconds(1)
  phone.endApp()
  expect(phone.nativeUnlock.buttons('house').map(({ name }) => name)).toEqual(['Parking', 'Entrance', 'Flat'])
  await touchAll()
  expect(moves()).toEqual([[0], [1, 0, 1]])

  const again = await startApp()
  await again.signIn(REZA)
  expect(again.tags.getState().tags).toHaveLength(1)
  await again.signOut()
  await touchAll()
  expect(moves()).toEqual([[0], [1, 0, 1]])

  // The next person has nothing to do with the tags.
  await again.signIn(SARA)
  expect(again.tags.getState()).toMatchObject({ ownerId: 1, tags: [] })
})

test('the native part gets what only the newest run knows, and nothing once its person has left', async () => {
  const app = await startApp()
  await app.signIn(SARA)
  const target = () => phone.nativeUnlock.kept.primaryTarget
  const doors = () => JSON.parse(phone.nativeUnlock.kept.doors ?? '{}')
  expect(target()).toBeNull()
  const { useSettings } = await import('@/settings/settings-store')
  useSettings.getState().setPrimaryLockId('4')
  app.lang.getState().setLang('fa')
  await seconds(1)
  expect(target()).toEqual(['40d3e521', 'در ورودی', 'باز کردن', true, null, expect.any(String)])
  expect(doors()).toMatchObject({
    parkingLabel: 'پارکینگ',
    locks: [
      { id: '40d3e521', entry: true, parking: null },
      { id: '50e5fa38', entry: true, parking: btoa('\x01\x01\xf4\x80\0\0') },
    ],
  })

  // Its run still waits when they leave.
  useSettings.getState().setPrimaryLockId('5')
  await app.signOut()
  expect(phone.nativeUnlock.kept).toMatchObject({ credentialKey: null, primaryTarget: null, doors: null })
})

test.each([
  ['is missing', null],
  ['is older', { ...phone.nativeUnlock.module, setCredentialKey: undefined, clearAccountState: undefined }],
])('a door opens without network also where the native part %s', async (_, module) => {
  phone.nativeModules.NativeUnlock = module
  // Newer hubs need account keys in the native part, and say so.
  home.world.hub('40d3e521').firmware = 12
  home.server.records.devices[0]!.ble_fw_version = 12
  const app = await startApp()
  await app.signIn(SARA)
  for (const hub of home.world.hubs.values()) hub.network.state = 2
  const hold = async () => {
    void app.store.getState().toggleLock('4')
    await seconds(30)
  }
  // The first one brings the hub the phone's key.
  await hold()
  home.server.offline = true
  await hold()
  expect(moves()).toEqual([[0, 0], []])
})
