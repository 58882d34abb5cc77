import { expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { registerForPush } from '@/services/notices/push'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { newHome } from '../../../../simulator/test-world'
import { chooseNotices } from './notice-choice'

// The router draws pages, which Node can't.
vi.mock('expo-router', () => ({ router: {} }))

const NOT_SAVED = 'That change was not saved. Try again.'

test.each([
  { server: 'takes it', fault: undefined, isOn: false, says: null },
  { server: 'is too old to take it', fault: { status: 404 }, isOn: false, says: null },
  { server: 'fails', fault: { status: 500 }, isOn: true, says: NOT_SAVED },
  { server: 'takes it, but its answer is lost', fault: 'lose answer', isOn: true, says: NOT_SAVED },
] as const)('a notice is switched off, and the server $server', async ({ fault, isOn, says }) => {
  const home = newHome()
  await signInApp(home.server, '989121110001')
  useSettings.getState().setNotifPref('alarm', true)
  await registerForPush()
  if (fault) home.server.disturb('PATCH /notifications/prefs/', fault)

  useStore.setState({ toast: null })
  const done = chooseNotices('alarm', false)
  expect(useSettings.getState().notifPrefs.alarm).toBe(false)
  await done
  expect(useSettings.getState().notifPrefs.alarm).toBe(isOn)
  expect(useStore.getState().toast).toBe(says)

  // What the switch says is what the server sends.
  await vi.waitFor(() =>
    expect(home.server.records.pushAddresses).toMatchObject([{ prefs: { alarm: isOn } }]),
  )
})
