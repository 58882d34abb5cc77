import { randomBytes } from 'node:crypto'
import { worldTime } from '../clock.ts'
import type { Home } from '../home.ts'
import { type Body, fieldError, Refusal, readBody, readText } from './answers.ts'
import type { Server } from './index.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

const RESET_LIFE_S = 600

export interface Account {
  id: number
  /** Digits only, country code first. */
  phone: string
  first_name: string
  last_name: string
  password: string | null
  is_tester: boolean
  is_platform_admin: boolean
}

export const records = () => ({
  accounts: [] as Account[],
  /** Tokens that let their account choose a new password without the old one, once. */
  passwordResets: new Map<string, { account: number; endsAt: number }>(),
})

export function newAccount(server: Pick<Server, 'records'>, known: Partial<Account>): Account {
  const account: Account = {
    id: nextId([...server.records.accounts, ...server.records.formerPeople]),
    phone: '',
    first_name: '',
    last_name: '',
    password: null,
    is_tester: false,
    is_platform_admin: false,
    ...known,
  }
  server.records.accounts.push(account)
  return account
}

/** As others see somebody. */
export const personOf = ({ id, first_name, last_name, phone }: Account) => ({
  id,
  first_name,
  last_name,
  username: phone,
  phone_number: phone,
})

export const nameOf = ({ first_name, last_name, phone }: Account) =>
  `${first_name} ${last_name}`.trim() || phone

const userOf = ({ password, phone, ...account }: Account) => ({
  ...account,
  username: phone,
  phone_number: phone,
  has_password: password !== null,
})

export function readPhone(body: Body, field: string) {
  const phone = readText(body, field)
  if (!/^[1-9]\d{8,14}$/.test(phone)) throw fieldError(field, 'Enter a valid phone number.')
  return phone
}

function readNewPassword(body: Body) {
  const password = readText(body, 'new_password', 128)
  if (password.length < 8)
    throw fieldError('new_password', 'This password is too short. It must contain at least 8 characters.')
  if (/^\d+$/.test(password)) throw fieldError('new_password', 'This password is entirely numeric.')
  return password
}

export function open(app: App, server: Server) {
  const { sessions, codes } = server
  const accountOf = (phone: string) => server.records.accounts.find(account => account.phone === phone)

  app.post('/auth/login/', async c => {
    const body = await readBody(c)
    const account = accountOf(readPhone(body, 'username'))
    const password = readText(body, 'password')
    if (!account) throw new Refusal(400, { error: 'This number has no account.', code: 'not_registered' })
    if (account.password !== password) throw new Refusal(400, { error: 'Wrong phone number or password.' })
    return c.json({ user: userOf(account), ...sessions.signIn(account) })
  })

  app.post('/auth/otp/request/', async c => {
    const body = await readBody(c)
    const phone = readPhone(body, 'phone')
    if (body.intent === 'reset' && !accountOf(phone)) return c.json({ registered: false })
    return c.json(codes.request(phone, 'sign-in'))
  })

  app.post('/auth/otp/verify/', async c => {
    const body = await readBody(c)
    const phone = readPhone(body, 'phone')
    const known = accountOf(phone)
    if (body.intent === 'reset' && !known) return c.json({ registered: false })
    codes.take(phone, 'sign-in', readText(body, 'code'))
    const account = known ?? newAccount(server, { phone })
    return c.json({
      user: userOf(account),
      ...sessions.signIn(account),
      // Whoever left before giving a name still has the whole sign-up ahead.
      is_new_user: account.first_name === '',
      ...(body.intent === 'reset' && startReset(server, account)),
    })
  })

  app.post('/auth/refresh/', async c => c.json(sessions.refresh(readText(await readBody(c), 'refresh'))))

  app.post('/auth/logout/', async c => {
    sessions.signOut(readText(await readBody(c), 'refresh'))
    return c.json({})
  })
}

export function requests(app: App, server: Server) {
  const { sessions, codes } = server

  app.get('/auth/me/', c => c.json(userOf(c.var.account)))

  app.patch('/auth/me/', async c => {
    const body = await readBody(c)
    const names: Partial<Account> = {}
    if ('first_name' in body) names.first_name = readText(body, 'first_name', 150).trim()
    if ('last_name' in body) names.last_name = readText(body, 'last_name', 150).trim()
    if (names.first_name === '') throw fieldError('first_name', 'This field may not be blank.')
    return c.json(userOf(Object.assign(c.var.account, names)))
  })

  app.post('/auth/phone/change/request/', async c => {
    const phone = readPhone(await readBody(c), 'phone_number')
    requireFree(phone)
    return c.json(codes.request(phone, `number of ${c.var.account.id}`, 6))
  })

  app.post('/auth/phone/change/verify/', async c => {
    const body = await readBody(c)
    const phone = readPhone(body, 'phone_number')
    codes.take(phone, `number of ${c.var.account.id}`, readText(body, 'code'))
    requireFree(phone)
    return c.json({ user: userOf(Object.assign(c.var.account, { phone })) })
  })

  function requireFree(phone: string) {
    if (server.records.accounts.some(account => account.phone === phone))
      throw new Refusal(409, { error: 'This number has an account.', code: 'phone_taken' })
  }

  app.post('/auth/password/otp/request/', c => c.json(codes.request(c.var.account.phone, 'password')))

  app.post('/auth/password/otp/verify/', async c => {
    codes.take(c.var.account.phone, 'password', readText(await readBody(c), 'code'))
    return c.json(startReset(server, c.var.account))
  })

  app.post('/auth/password/change/', async c => {
    const { account } = c.var
    const body = await readBody(c)
    const password = readNewPassword(body)
    if ('reset_token' in body) takeReset(server, account, readText(body, 'reset_token'))
    else if (account.password !== null && account.password !== body.current_password)
      throw new Refusal(400, { error: 'The current password is wrong.', code: 'invalid_current_password' })
    // Whoever has lost a phone shuts it out so, most of them with their first password.
    sessions.end(account, c.req.header('Authorization'))
    account.password = password
    return c.json(userOf(account))
  })
}

function startReset({ records }: Server, { id }: Account) {
  const token = randomBytes(24).toString('base64url')
  records.passwordResets.set(token, { account: id, endsAt: worldTime() + RESET_LIFE_S * 1000 })
  return { reset_token: token, reset_expires_in: RESET_LIFE_S }
}

function takeReset({ records }: Server, { id }: Account, token: string) {
  const reset = records.passwordResets.get(token)
  if (reset?.account !== id || reset.endsAt <= worldTime())
    throw new Refusal(400, { error: 'This reset has expired.', code: 'invalid_reset_token' })
  records.passwordResets.delete(token)
}

export const hands = {
  codeFor: ({ server }: Home, phone: string) => server.codeFor(phone),
  expireTokens: ({ server }: Home) => server.expireTokens(),
  endSessions: ({ server }: Home) => server.endSessions(),
}
