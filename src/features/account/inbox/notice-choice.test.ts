import { expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { createHome } from '../../../../simulator/home'
import { phone } from '../../../../simulator/phone/device'
import { chooseNotices } from './notice-choice'

// The router draws pages, which Node can't.
vi.mock('expo-router', () => ({ router: {} }))

test.each([
  { server: 'takes it', fault: undefined, isOn: false, says: null },
  { server: 'is too old to take it', fault: 404, isOn: false, says: null },
  { server: 'fails', fault: 500, isOn: true, says: 'That change was not saved. Try again.' },
])('a notice is switched off, and the server $server', async ({ fault, isOn, says }) => {
  phone.reset()
  const home = createHome()
  phone.join(home.world)
  await signInApp(home.server, '989121110001')
  if (fault) home.server.disturb('PATCH /notifications/prefs/', { status: fault })

  useSettings.getState().setNotifPref('alarm', true)
  useStore.setState({ toast: null })
  const done = chooseNotices('alarm', false)
  expect(useSettings.getState().notifPrefs.alarm).toBe(false)
  await done
  expect(useSettings.getState().notifPrefs.alarm).toBe(isOn)
  expect(useStore.getState().toast).toBe(says)
})
