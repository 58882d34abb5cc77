/*
 * Runs the offer of near doors against a simulated home and phone, and judges it by the
 * configuration that the phone's scanner holds. Starting sets that configuration; calibration,
 * another way of opening and the stop each take it away.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../simulator/phone/device'
import { type Home, newHome } from '../../../simulator/test-world'

let home: Home
beforeEach(() => {
  home = newHome()
})

/** The signed-in app of somebody who is told when a door is near, as they are unless they say otherwise. */
async function startApp() {
  // Fresh modules stand for a new run of the app, so a second call has nothing in memory from the
  // first.
  vi.resetModules()
  const { useStore } = await import('@/store/device-store')
  const { useSettings } = await import('@/settings/settings-store')
  const { startNearNotify } = await import('./near-notify')
  await signInApp(home.server, '989121110001')
  await useStore.getState().fetchAll()
  return { store: useStore.getState(), settings: useSettings.getState(), start: startNearNotify }
}

const config = () => phone.closeScan.config

test('the phone looks for the doors with what each needs, as long as they are to be offered', async () => {
  const { store, settings, start } = await startApp()
  // Hub 5 gets a threshold of its own, while hub 4 falls back to the general -70.
  settings.setModuleRssiThreshold('5', -62)
  const stop = start()
  expect(config()).toMatchObject({
    title: '{door} is nearby',
    rssiThreshold: -70,
    cooldownMs: 300_000,
    locks: [
      { bleName: 'Sorvand-40d3e521', displayName: 'Entrance', moduleId: '4', rssiThreshold: -70 },
      { moduleId: '5', rssiThreshold: -62 },
    ],
  })
  store.setCalibrating(true)
  expect(config()).toBeNull()
  store.setCalibrating(false)
  expect(config()).not.toBeNull()
  settings.setBleMode('auto')
  expect(config()).toBeNull()
  settings.setBleMode('tap')
  stop()
  expect(config()).toBeNull()
})

test('what the phone still looks for since the last run ends with the wish for it', async () => {
  const { start } = await startApp()
  start()
  expect(config()).not.toBeNull()
  const next = await startApp()
  // The new run wants no hub, yet its first pass still has to stop the scanner.
  next.settings.setNotifyWhenClose(false)
  next.start()
  expect(config()).toBeNull()
})
