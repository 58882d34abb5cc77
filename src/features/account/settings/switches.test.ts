import { expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../../simulator/phone/device'
import { newHome } from '../../../../simulator/test-world'

// The router runs in a browser or on a phone only.
vi.mock('expo-router', () => ({ router: {} }))

async function startApp() {
  vi.resetModules()
  const home = newHome()
  await signInApp(home.server, '989121110001')
  const { useSettings } = await import('@/settings/settings-store')
  const { useStore } = await import('@/store/device-store')
  return {
    home,
    switches: await import('./switches'),
    settings: useSettings.getState,
    toast: () => useStore.getState().toast,
  }
}

test.each([
  { who: 'allows notices', answer: 'granted', isOn: true, toast: null },
  { who: 'refuses them', answer: 'denied', isOn: false, toast: /when you reach the door/ },
] as const)('the notice near a door stays on for somebody who $who', async ({ answer, isOn, toast }) => {
  const app = await startApp()
  phone.set({ granted: [], answer })
  app.settings().setNotifyWhenClose(false)
  const asked = app.switches.toggleNotifyWhenClose(true)
  expect(app.settings().notifyWhenClose).toBe(true)
  await asked
  expect(app.settings().notifyWhenClose).toBe(isOn)
  if (toast) expect(app.toast()).toMatch(toast)
  else expect(app.toast()).toBeNull()
})

test('the app lock needs a phone that can tell who holds it; a key that stays unknown is told', async () => {
  const { home, switches, settings, toast } = await startApp()
  phone.set({ enrolled: 'none' })
  await switches.toggleAppLock(true)
  expect(settings().appLock).toBe(false)
  expect(toast()).toMatch(/PIN or fingerprint/)

  phone.set({ enrolled: 'secret' })
  home.server.offline = true
  await switches.toggleAppLock(true)
  expect(settings().appLock).toBe(true)
  await vi.waitFor(() => expect(toast()).toMatch(/Something went wrong/))
})
