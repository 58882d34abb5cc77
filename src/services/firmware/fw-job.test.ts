/*
 * Runs whole firmware updates against a simulated server, hub and phone, and disturbs them on the
 * way with a cut link, a silent write, a changed release, a sign-out or a long sleep. A test
 * starts a job, lets simulated seconds pass, and then reads the job's phase and what hub and
 * server have seen. The table at the end checks by itself which notice follows from two states of
 * a job.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { loadedStore } from '@/store/test-store'
import { phone } from '../../../simulator/phone/device'
import { newRelease } from '../../../simulator/releases'
import { type Home, type Hub, newHome, seconds } from '../../../simulator/test-world'
import type { FirmwareJob } from './fw-job'

const IMAGE = 'GET /devices/firmware/latest/image/'

let home: Home
/** The hub of the entrance. It runs version 21; the latest release is 38. */
let hub: Hub

beforeEach(() => {
  home = newHome()
  hub = home.world.hub('40d3e521')
})

async function startApp() {
  // The job, the kept image and the last run live in variables of the module, so without this one
  // test would hand them to the next.
  vi.resetModules()
  const useStore = await loadedStore(home.server)
  const { useAuthStore } = await import('@/core/session/auth-store')
  const job = await import('./fw-job')
  const { registerFwNotifications } = await import('./fw-notifications')
  registerFwNotifications()
  return { ...job, store: useStore, auth: useAuthStore, job: () => job.useFwJob.getState().job }
}

/** Lets the job run until it has ended, and answers the phases that it went through. */
async function toTheEnd(app: Awaited<ReturnType<typeof startApp>>, patience = 300) {
  // The subscription tells only of changes, so the present phase goes in by hand. The set keeps
  // the order in which phases first came and drops the repeats that progress brings.
  const phases = new Set([app.job()?.phase])
  const stop = app.useFwJob.subscribe(({ job }) => phases.add(job?.phase))
  for (let i = 0; i < patience && app.isFwJobActive(app.job()); i++) await seconds(1)
  stop()
  return [...phases]
}

test('a hub gets its new version, and the door opens by the phone afterwards', async () => {
  const app = await startApp()
  // The first call sets the job before it returns, so the second already finds it active for the
  // same hub, and the third for another one.
  expect([app.startFwJob('4'), app.startFwJob('4'), app.startFwJob('5')]).toEqual([
    'started',
    'joined',
    'busy-other',
  ])
  const phases = await toTheEnd(app)
  expect(phases).toEqual(['downloading', 'connecting', 'sending', 'restarting', 'verifying', 'done'])
  expect(app.job()).toMatchObject({ fromVersion: 21, toVersion: 38 })
  expect([hub.firmware, app.store.getState().deviceFw]).toMatchObject([38, { '40d3e521': 38 }])

  hub.network.state = 0
  // The job has ended, which lets other radio work reach the hub again. One pulse shows that the
  // command was carried out once.
  void app.store.getState().toggleLock('4')
  await seconds(60)
  expect(hub.pulses).toHaveLength(1)
})

test('a cut link ends as an error, and the next try needs no second download', async () => {
  const app = await startApp()
  phone.fault('write 0008', 'drop before', { skip: 5 })
  app.startFwJob('4')
  await toTheEnd(app, 70)
  expect(app.job()).toMatchObject({ phase: 'error', error: { kind: 'generic' } })
  // The image was kept before the transfer began, and a failed transfer doesn't drop it. The
  // second run takes it from there, hence the single request below.
  expect(app.startFwJob('4')).toBe('started')
  await toTheEnd(app)
  expect(app.job()?.phase).toBe('done')
  expect(home.server.seen(IMAGE)).toHaveLength(1)
})

test('a write that never answers ends within the limit, and the door opens right after', async () => {
  const app = await startApp()
  phone.fault('write 0008', 'hang before', { skip: 5 })
  app.startFwJob('4')
  // A phase before the restart may stand still for 60 seconds at most, and the watch looks every
  // 5, so 90 seconds are enough for it to end the run.
  await toTheEnd(app, 90)
  expect(app.job()?.phase).toBe('error')
  hub.network.state = 0
  void app.store.getState().toggleLock('4')
  await seconds(20)
  expect(hub.pulses).toHaveLength(1)
})

test.each([
  ['its two parts', 'GET /devices/firmware/latest/', []],
  ['its packed image and the raw one', IMAGE, [13]],
])('a release that is published between %s is no release', async (_, request, refusals) => {
  const app = await startApp()
  // Refusal 13 is one of those after which the job fetches the raw image as well. That one has
  // version 39, the manifest 38, and the run ends as a failed download.
  hub.updates.refusals.push(...refusals)
  const answer = home.server.hold(request)
  app.startFwJob('4')
  await seconds(1)
  home.server.records.releases.hub = newRelease(39)
  answer()
  await toTheEnd(app)
  expect(app.job()?.error).toEqual({ kind: 'download' })
  // The mismatch has dropped the kept image, so this try fetches manifest and image anew and both
  // are of version 39.
  app.startFwJob('4')
  await toTheEnd(app)
  expect(app.job()).toMatchObject({ phase: 'done', toVersion: 39 })
})

test('an update ends with the sign-in of whoever began it, and leaves nothing to the next account', async () => {
  const app = await startApp()
  const answer = home.server.hold(IMAGE)
  app.startFwJob('4')
  await seconds(1)
  app.store.getState().reset()
  app.auth.getState().logout()
  // The job goes as soon as the user does, without waiting for the request that is still held.
  expect(app.job()).toBeNull()
  await signInApp(home.server, '989121110002')
  // The image arrives under the next account. The run is no longer current, so it may neither
  // change the job nor reach the hub.
  answer()
  await seconds(120)
  expect([app.job(), app.store.getState().deviceFw, hub.firmware]).toEqual([null, {}, 21])
})

test('hours in the background are no failure', async () => {
  const app = await startApp()
  const release = home.server.hold(IMAGE)
  app.startFwJob('4')
  await seconds(20)
  // Timers stand still while the app sleeps.
  vi.setSystemTime(Date.now() + 3 * 3_600_000)
  // The watch sees a gap of hours between two ticks instead of 5 seconds and starts counting anew.
  // Otherwise the 60 seconds allowed to a download would be over at once.
  await seconds(20)
  expect(app.job()?.phase).toBe('downloading')
  release()
  await toTheEnd(app)
  expect(app.job()?.phase).toBe('done')
})

// "shown" is the progress last put on the notice, or -1 for none. From 1 to 3 percent nothing is
// posted; from 4 to 6 the notice says 6 and 5 is remembered.
test.each<{ before?: Partial<FirmwareJob>; job?: Partial<FirmwareJob>; shown: number; plan: object }>([
  { job: { phase: 'downloading' }, shown: -1, plan: { notice: { kind: 'progress', pct: 0 }, shown: 0 } },
  { before: { phase: 'sending', sent: 1 }, job: { phase: 'sending', sent: 3 }, shown: 0, plan: { shown: 0 } },
  {
    before: { phase: 'sending', sent: 4 },
    job: { phase: 'sending', sent: 6 },
    shown: 0,
    plan: { notice: { kind: 'progress', pct: 6 }, shown: 5 },
  },
  {
    before: { phase: 'sending' },
    job: { phase: 'done' },
    shown: 95,
    plan: { notice: { kind: 'done' }, shown: -1 },
  },
  { before: { phase: 'sending' }, shown: 95, plan: { notice: { kind: 'clear' }, shown: -1 } },
  { before: { phase: 'error' }, shown: -1, plan: { shown: -1 } },
])('from $before to $job the notice goes to $plan', async ({ before, job, shown, plan }) => {
  const { planFwNotice } = await import('./fw-notifications')
  // With a total of 100 the bytes sent in a row are also its percentage.
  const whole = (part?: Partial<FirmwareJob>) =>
    part ? ({ moduleId: '4', sent: 0, total: 100, ...part } as FirmwareJob) : null
  expect(planFwNotice(whole(before), whole(job), shown)).toEqual(plan)
})
