import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import type { Fault } from '../../../simulator/server'
import { newServer, type Server } from '../../../simulator/test-world'
import { signInApp } from './test-sign-in'

const ANNA = '989120000001'
const BABAK = '989120000002'
const REFRESH = 'POST /auth/refresh/'

let server: Server

beforeEach(() => {
  server = newServer()
})

/** Each call is a new start of the app on the same phone. */
async function startApp() {
  vi.resetModules()
  const { authAPI, ...api } = await import('../api/api-client')
  const { useAuthStore } = await import('./auth-store')
  const { whenRestored } = await import('@/lib/saved-store')
  const { tokens } = await import('./sign-in-storage')
  const auth = useAuthStore.getState
  const whoAmI = () => authAPI.me().then(({ data }) => data.phone_number, api.httpStatusOf)
  const restored = () => whenRestored(useAuthStore)
  return {
    ...api,
    authAPI,
    auth,
    tokens,
    whoAmI,
    restored,
    signIn: (number: string) => signInApp(server, number),
  }
}

test('five requests with an expired token cause one refresh and are repeated in order', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  server.expireTokens()
  const ids = [1, 2, 3, 4, 5]
  await Promise.all(ids.map(id => app.devicesAPI.status(id).catch(() => {})))
  expect(server.seen(REFRESH)).toHaveLength(1)
  const sent = server.requests.slice(-11).map(({ path, status }) => `${path} ${status}`)
  expect(sent).toEqual([
    ...ids.map(id => `/devices/${id}/status/ 401`),
    '/auth/refresh/ 200',
    ...ids.map(id => `/devices/${id}/status/ 404`),
  ])
})

test('a 401 that arrives after the refresh is repeated without another one', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  server.expireTokens()
  const answer = server.hold('GET /auth/me/')
  const slow = app.whoAmI()
  expect(await app.whoAmI()).toBe(ANNA)
  answer()
  expect(await slow).toBe(ANNA)
  expect(server.seen(REFRESH)).toHaveLength(1)
})

test.each([
  { fields: 'access and refresh', accessField: 'access', newRefreshToken: true },
  { fields: 'token alone', accessField: 'token', newRefreshToken: false },
] as const)('a refresh that answers with $fields lasts beyond a restart', async ({ fields: _, ...rules }) => {
  Object.assign(server.tokenRules, rules)
  const app = await startApp()
  await app.signIn(ANNA)
  for (let i = 0; i < 2; i++) {
    server.expireTokens()
    expect(await app.whoAmI()).toBe(ANNA)
  }
  const restarted = await startApp()
  expect(await restarted.whoAmI()).toBe(ANNA)
  expect(server.seen(REFRESH)).toHaveLength(2)
})

test.each<{ refresh: Fault; signedIn: boolean }>([
  { refresh: { status: 401 }, signedIn: false },
  { refresh: { status: 403 }, signedIn: false },
  { refresh: { status: 500 }, signedIn: true },
  { refresh: { status: 200, body: {} }, signedIn: true },
  { refresh: 'error page', signedIn: true },
  { refresh: 'block page', signedIn: true },
  { refresh: 'lose', signedIn: true },
  { refresh: 'hang', signedIn: true },
])('a refresh that meets $refresh leaves the user signed in: $signedIn', async ({ refresh, signedIn }) => {
  const app = await startApp()
  const left: unknown[] = []
  app.setForcedLogoutHandler(accountId => left.push(accountId))
  await app.signIn(ANNA)
  const accountId = app.auth().user?.id
  server.expireTokens()
  server.disturb(REFRESH, refresh)

  const answers = Promise.all([app.whoAmI(), app.whoAmI()])
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await answers).toEqual([401, 401])
  expect(app.auth().isAuthenticated).toBe(signedIn)
  expect(left).toEqual(signedIn ? [] : [accountId])
  expect([app.consumeSessionExpired(), app.consumeSessionExpired()]).toEqual([!signedIn, false])
  expect(await app.whoAmI()).toBe(signedIn ? ANNA : 401)
})

test('a 401 while nobody is signed in is no expired session', async () => {
  const app = await startApp()
  expect(await app.whoAmI()).toBe(401)
  expect(app.consumeSessionExpired()).toBe(false)
})

test.each(['granted', 'refused'])(
  'a late refresh of the last user, %s, leaves the next one alone',
  async answer => {
    const app = await startApp()
    await app.signIn(ANNA)
    server.expireTokens()
    if (answer === 'refused') server.endSessions()
    const release = server.hold(REFRESH)
    const late = app.whoAmI()
    await vi.advanceTimersByTimeAsync(0)
    expect(server.seen(REFRESH)).toHaveLength(1)

    app.auth().logout()
    await app.signIn(BABAK)
    server.expireTokens()
    expect(await app.whoAmI()).toBe(BABAK)

    release()
    expect(await late).toBe(401)
    expect(await app.whoAmI()).toBe(BABAK)
    expect(app.auth()).toMatchObject({ isAuthenticated: true, user: { phone_number: BABAK } })
    expect(app.consumeSessionExpired()).toBe(false)
  },
)

test('what the server still says of the last user does not replace the next one', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  const anna = app.auth().user!
  app.auth().logout()
  await app.signIn(BABAK)
  app.auth().setUser(anna)
  expect(app.auth().user?.phone_number).toBe(BABAK)
})

test('a request that goes out before the stored tokens are read is repeated with them', async () => {
  const first = await startApp()
  await first.signIn(ANNA)
  server.expireTokens()

  const app = await startApp()
  const early = app.whoAmI()
  await app.restored()
  expect(await early).toBe(ANNA)
  expect(app.auth().isAuthenticated).toBe(true)
  expect(server.seen('GET /auth/me/').map(({ status }) => status)).toEqual([401, 401, 200])
})

test('tokens that can’t be read now are not lost', async () => {
  await (await startApp()).signIn(ANNA)
  const app = await startApp()
  phone.fault('storage', 'fail before', { times: 20 })
  expect(await app.whoAmI()).toBe(401)
  phone.faults.clear()
  expect(await app.whoAmI()).toBe(ANNA)
})

test('signing out tells the server as the leaving user, and is not undone by slow storage', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  await vi.advanceTimersByTimeAsync(0)
  const { token, refreshToken } = app.auth()

  phone.fault('storage', 'late before', { times: 2, ms: 5000 })
  const signedOut = app.authAPI.logout()
  app.auth().logout()
  await signedOut
  expect(server.seen('POST /auth/logout/')).toMatchObject([
    { headers: { authorization: `Bearer ${token}` }, body: { refresh: refreshToken } },
  ])

  await app.signIn(BABAK)
  await vi.advanceTimersByTimeAsync(10_000)
  const restarted = await startApp()
  await restarted.restored()
  expect(restarted.auth()).toMatchObject({ token: null, user: { phone_number: BABAK } })
  expect(await restarted.whoAmI()).toBe(BABAK)
})

test('what could take the account over or open a car lies in protected storage only', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  app.auth().setPendingResetToken('reset-secret')
  await vi.advanceTimersByTimeAsync(0)
  expect(phone.shelf.getItem('secure.auth-storage')).toContain('reset-secret')
  const { moduleCache } = await import('./sign-in-storage')
  await moduleCache.save({ accountId: 1, modules: [] })
  expect(await moduleCache.load()).toEqual({ accountId: 1, modules: [] })
  for (const key of ['auth-storage', 'auth-tokens', 'module-cache'])
    expect(phone.shelf.getItem(key)).toBeNull()
})

test('each request says which app and phone sends it', async () => {
  const app = await startApp()
  const { device } = await import('./sign-in-storage')
  const { recordOtaError } = await import('../update-policy/ota-breadcrumb')
  await device.hydrate()
  recordOtaError('check', { response: { status: 503 } })
  await app.whoAmI()
  const { headers } = server.requests[0]!
  expect(headers).toMatchObject({
    'x-app-plat': 'android',
    'x-app-os': 'Android 14',
    'x-app-build': '100',
    'x-app-update': 'embedded',
    'x-app-caps': 'sensor-spots,unlock-retry',
    'x-app-ota-err': 'check:503',
    'x-allowlist-v3': '1',
    'x-device-id': expect.stringMatching(/^\w{32}$/),
  })
})

test.each([
  ['ends the session before the browser asks for anything else', false, ['/auth/logout/ 200']],
  // The page has forgotten the session, and the server refuses a sign-out of nobody.
  ['keeps no request of a page that was loaded anew waiting', true, ['/auth/logout/ 400']],
])('a sign-out without network %s', async (_, isLoadedAnew, paid) => {
  phone.facts.IS_WEB = true
  const app = await startApp()
  await app.signIn(ANNA)
  server.offline = true
  const told = app.authAPI.logout()
  app.auth().logout()
  await told
  server.offline = false
  const before = server.requests.length
  const { authAPI } = isLoadedAnew ? await startApp() : app
  for (const number of [ANNA, BABAK]) await authAPI.requestOtp({ phone: number })
  const sent = server.requests.slice(before).map(({ path, status }) => `${path} ${status}`)
  expect(sent).toEqual([...paid, '/auth/otp/request/ 200', '/auth/otp/request/ 200'])
})

test('a browser’s tab gets its next token by what another tab has got since', async () => {
  phone.facts.IS_WEB = true
  const tab = await startApp()
  await tab.signIn(ANNA)
  const other = await startApp()
  for (const { whoAmI } of [other, tab]) {
    server.expireTokens()
    expect(await whoAmI()).toBe(ANNA)
  }
  const [first, second] = server.seen(REFRESH).map(({ body }) => body)
  expect(second).not.toEqual(first)
})

test('whoever signs in while the phone can’t read who was signed in last is who they are at the next start', async () => {
  const first = await startApp()
  await first.signIn(ANNA)
  first.auth().setNeedsProfile(true)
  await vi.advanceTimersByTimeAsync(100)

  const { getItem } = phone.shelf
  const busy = vi.spyOn(phone.shelf, 'getItem').mockImplementation(key => {
    if (key === 'secure.auth-storage') throw new Error('busy')
    return getItem(key)
  })
  const second = await startApp()
  await vi.advanceTimersByTimeAsync(8000)
  await second.signIn(BABAK)
  await vi.advanceTimersByTimeAsync(100)
  busy.mockRestore()

  const third = await startApp()
  await third.restored()
  expect(third.auth()).toMatchObject({ user: { phone_number: BABAK }, needsProfile: false })
})
