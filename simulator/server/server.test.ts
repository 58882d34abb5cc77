/*
 * Tests the simulated server through its requests: signing in, passwords, the installer PIN, phone
 * keys, houses, disturbed connections and what browsers need. Each test starts with a new server
 * and a clock that stands at a fixed time, so nothing carries over and waiting means moving the
 * clock. Most requests go through ask, with the token from signIn where somebody must be signed
 * in; the server object itself gives what a phone could not know, such as the code last sent.
 */
import { createECDH } from 'node:crypto'
import { beforeEach, expect, test, vi } from 'vitest'
import { ask as askServer, signIn as signInTo } from './ask.ts'
import { ConnectionLost, createServer, type Server } from './index.ts'

const phone = '989121234567'
let server: Server

beforeEach(() => {
  // The clock is set before the server is made, so that everything it dates starts from this time.
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  server = createServer()
})

const ask = (method: string, path: string, body?: object, token?: string) =>
  askServer(server, method, path, body, token)
const signIn = () => signInTo(server, phone)

test('a new number signs up by code, and stays new until it has given a name', async () => {
  const { user, token, is_new_user } = await signIn()
  expect(user).toMatchObject({ phone_number: phone, first_name: '', has_password: false })
  expect(is_new_user).toBe(true)

  const named = await ask('PATCH', '/auth/me/', { first_name: 'Sara', last_name: '' }, token)
  expect(named.body.first_name).toBe('Sara')
  // The first sign-in used its code up, which also ends the minute's wait, so a second one works
  // without moving the clock.
  expect(await signIn()).toMatchObject({ is_new_user: false, user: { id: user.id } })
})

test('codes: one a minute, used once, refused after five wrong ones', async () => {
  expect((await ask('POST', '/auth/otp/request/', { phone })).body).toEqual({ cooldown: 60 })
  expect(await ask('POST', '/auth/otp/request/', { phone })).toMatchObject({ status: 429 })
  const code = server.codeFor(phone)
  // Codes of five digits are drawn from 10000 up, so 00000 is always wrong. Each attempt uses up
  // one of the five tries.
  for (let i = 0; i < 5; i++)
    expect(await ask('POST', '/auth/otp/verify/', { phone, code: '00000' })).toMatchObject({ status: 400 })
  // Even the right code fails now, because the tries are checked before the code is compared.
  expect(await ask('POST', '/auth/otp/verify/', { phone, code })).toMatchObject({ status: 429 })

  // After exactly 60 seconds the wait is zero and a new code may go out, replacing the one without
  // tries.
  vi.advanceTimersByTime(60_000)
  await signIn()
  // A code that was accepted is forgotten, so it is refused like a wrong one.
  expect(await ask('POST', '/auth/otp/verify/', { phone, code: server.codeFor(phone) })).toMatchObject({
    status: 400,
  })
})

test('an expired access token is refused until it is refreshed', async () => {
  const { token, refresh } = await signIn()
  // A token is good only while its end lies ahead, so it fails at the very millisecond its
  // lifetime is over.
  vi.advanceTimersByTime(server.tokenRules.accessMs)
  expect(await ask('GET', '/auth/me/', undefined, token)).toMatchObject({ status: 401 })
  const { body } = await ask('POST', '/auth/refresh/', { refresh })
  expect(await ask('GET', '/auth/me/', undefined, body.access)).toMatchObject({ status: 200 })

  // This voids access tokens alone; ending the sessions, further down, takes the refresh tokens
  // with them.
  server.expireTokens()
  expect(await ask('GET', '/auth/me/', undefined, body.access)).toMatchObject({ status: 401 })
  server.endSessions()
  expect(await ask('POST', '/auth/refresh/', { refresh })).toMatchObject({ status: 401 })
})

test('a forgotten password is replaced, which signs the other phones out', async () => {
  const { token: first } = await signIn()
  const weak = await ask('POST', '/auth/password/change/', { new_password: '12345678' }, first)
  // The error stands under the name of the field, as a list of texts.
  expect(weak).toMatchObject({ status: 400, body: { new_password: [expect.any(String)] } })
  await ask('POST', '/auth/password/change/', { new_password: 'old-secret' }, first)

  await ask('POST', '/auth/otp/request/', { phone, intent: 'reset' })
  const reset = { phone, code: server.codeFor(phone), intent: 'reset' }
  // The code gives a session as well as a reset token, which stands in for the old password in the
  // change.
  const { token, reset_token } = (await ask('POST', '/auth/otp/verify/', reset)).body
  const change = { reset_token, new_password: 'new-secret' }
  expect(await ask('POST', '/auth/password/change/', change, token)).toMatchObject({ status: 200 })
  // The same change sent again fails, since a reset token works once.
  expect((await ask('POST', '/auth/password/change/', change, token)).body.code).toBe('invalid_reset_token')

  // The phone that made the change stays signed in; the one from before does not.
  expect(await ask('GET', '/auth/me/', undefined, first)).toMatchObject({ status: 401 })
  expect(await ask('GET', '/auth/me/', undefined, token)).toMatchObject({ status: 200 })
  const login = (password: string) => ask('POST', '/auth/login/', { username: phone, password })
  expect(await login('old-secret')).toMatchObject({ status: 400 })
  expect(await login('new-secret')).toMatchObject({ status: 200 })
  // An unknown number gets a code of its own, so the app can tell it from a wrong password.
  const stranger = await ask('POST', '/auth/login/', { username: '989120000000', password: 'new-secret' })
  expect(stranger.body.code).toBe('not_registered')
})

test('the installer PIN locks after five wrong ones', async () => {
  let { token } = await signIn()
  const enter = (pin: string) => ask('POST', '/installer/unlock/', { pin }, token)
  expect(await enter('000000')).toMatchObject({ status: 403, body: { error: 'wrong_pin', attempts_left: 4 } })
  // Four more make five wrong ones, after which even the right PIN is refused for 900 seconds.
  for (let i = 0; i < 4; i++) await enter('000000')
  expect(await enter(server.records.installer.pin)).toMatchObject({ status: 429, body: { retry_after: 900 } })
  // These 15 minutes are also the whole life of an access token, so a new sign-in is needed before
  // the PIN can be tried again.
  vi.advanceTimersByTime(900_000)
  token = (await signIn()).token

  // Built by hand because ask has no way to pass the installer's header. The path therefore needs
  // its /api/v2 prefix.
  const verify = (installerToken: string) =>
    server.fetch(
      new Request('http://server/api/v2/installer/verify/', {
        headers: { Authorization: `Bearer ${token}`, 'X-Installer-Token': installerToken },
      }),
    )
  const { body } = await enter(server.records.installer.pin)
  expect((await verify(body.token)).status).toBe(200)
  expect((await verify('another')).status).toBe(403)
})

test('a key that an old app registered stays at version 1', async () => {
  const { token } = await signIn()
  const newKey = () => createECDH('prime256v1').generateKeys('hex')
  const register = (public_key: string, credential_version?: number) =>
    ask('POST', '/devices/register_key/', { public_key, credential_version }, token)
  const old = newKey()
  // No version was sent, which counts as 1. Registering the same key again with 2 does not raise
  // it; only a new key gets 2.
  expect((await register(old)).body.credential_version).toBe(1)
  expect((await register(old, 2)).body.credential_version).toBe(1)
  expect((await register(newKey(), 2)).body).toEqual({
    credential_version: 2,
    key_hash: expect.stringMatching(/^[0-9a-f]{32}$/),
  })
  // This has the shape of an uncompressed point, 04 and then 64 bytes, but made-up coordinates.
  // The shape alone is not enough.
  expect(await register(`04${'11'.repeat(64)}`, 2)).toMatchObject({ status: 400 })
})

test('a house needs a name of its own', async () => {
  const { token, user } = await signIn()
  const create = (name: string) => ask('POST', '/houses/', { name }, token)
  // A name of blanks counts as none.
  expect((await create('  ')).body.error).toBe('name_required')
  expect((await create('Home')).body).toMatchObject({
    my_role: 'owner',
    members: [{ user: { id: user.id } }],
  })
  expect((await create('Home')).body.error).toBe('duplicate_house_name')
  expect((await ask('GET', '/houses/', undefined, token)).body.results).toHaveLength(1)
})

test('requests are lost before or after they took effect, held, late, or answered by somebody else', async () => {
  const { token } = await signIn()
  const create = (name: string) => ask('POST', '/houses/', { name }, token)
  server.disturb('POST /houses/', 'lose')
  await expect(create('A')).rejects.toThrow(ConnectionLost)
  // The house is stored although the caller sees the same error as before. That is why B is in the
  // records below and A is not.
  server.disturb('/houses/', 'lose answer')
  await expect(create('B')).rejects.toThrow(ConnectionLost)
  expect(server.records.houses.map(({ name }) => name)).toEqual(['B'])

  const release = server.hold('POST /houses/')
  const held = create('C')
  // A held request has already taken effect; only its answer waits for the release.
  await vi.waitFor(() => expect(server.records.houses).toHaveLength(2))
  release()
  expect(await held).toMatchObject({ status: 201 })

  server.disturb('*', 'error page')
  expect((await create('D')).headers.get('Content-Type')).toContain('text/html')
  server.offline = true
  await expect(create('E')).rejects.toThrow(ConnectionLost)
  // The log keeps the order of the requests, with null where no answer arrived, even for B, which
  // was stored. 502 is the error page.
  expect(server.seen('POST /houses/').map(({ status }) => status)).toEqual([null, null, 201, 502, null])
})

test('a browser may send the headers of the app and read the clock', async () => {
  const preflight = new Request('http://server/api/v2/houses/', {
    method: 'OPTIONS',
    headers: {
      Origin: 'http://localhost:8081',
      'Access-Control-Request-Method': 'GET',
      'Access-Control-Request-Headers': 'authorization,x-app-plat',
    },
  })
  const allowed = (await server.fetch(preflight)).headers
  expect(allowed.get('Access-Control-Allow-Headers')).toBe('authorization,x-app-plat')
  // Without a token the answer is a refusal, yet it must carry the same headers, or a page could
  // not read why it failed.
  const { headers, status } = await ask('GET', '/houses/')
  expect(status).toBe(401)
  expect(headers.get('Access-Control-Allow-Origin')).toBe('*')
  // A page from another origin can read Date only if it is exposed by name.
  expect(headers.get('Access-Control-Expose-Headers')).toContain('Date')
  expect(headers.get('Date')).toBe('Sun, 01 Mar 2026 10:00:00 GMT')
})
