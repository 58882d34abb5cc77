import { randomBytes } from 'node:crypto'
import type { Hono } from 'hono'
import { type Body, type Env, fieldError, Refusal, readBody, readText } from './answers.ts'
import { type Account, nextId, type Records } from './records.ts'
import type { Sessions, SmsCodes } from './sessions.ts'

const RESET_LIFE_S = 600

export interface Gate {
  records: Records
  sessions: Sessions
  codes: SmsCodes
}

const userOf = ({ password, phone, ...account }: Account) => ({
  ...account,
  username: phone,
  phone_number: phone,
  has_password: password !== null,
})

function readPhone(body: Body, field: string) {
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

/** What a phone may ask before anybody is signed in. */
export function publicAuth(app: Hono<Env>, { records, sessions, codes }: Gate, resets: Resets) {
  const accountOf = (phone: string) => records.accounts.find(account => account.phone === phone)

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
    const account = known ?? newAccount(records, phone)
    return c.json({
      user: userOf(account),
      ...sessions.signIn(account),
      // Whoever left before giving a name still has the whole sign-up ahead.
      is_new_user: account.first_name === '',
      ...(body.intent === 'reset' && resets.start(account)),
    })
  })

  app.post('/auth/refresh/', async c => c.json(sessions.refresh(readText(await readBody(c), 'refresh'))))

  app.post('/auth/logout/', async c => {
    sessions.signOut(readText(await readBody(c), 'refresh'))
    return c.json({})
  })
}

/** What the signed-in person does with the account. */
export function accountAuth(app: Hono<Env>, { sessions, codes }: Gate, resets: Resets) {
  app.get('/auth/me/', c => c.json(userOf(c.var.account)))

  app.patch('/auth/me/', async c => {
    const body = await readBody(c)
    const names: Partial<Account> = {}
    if ('first_name' in body) names.first_name = readText(body, 'first_name', 150).trim()
    if ('last_name' in body) names.last_name = readText(body, 'last_name', 150).trim()
    if (names.first_name === '') throw fieldError('first_name', 'This field may not be blank.')
    return c.json(userOf(Object.assign(c.var.account, names)))
  })

  app.post('/auth/password/otp/request/', c => c.json(codes.request(c.var.account.phone, 'password')))

  app.post('/auth/password/otp/verify/', async c => {
    codes.take(c.var.account.phone, 'password', readText(await readBody(c), 'code'))
    return c.json(resets.start(c.var.account))
  })

  app.post('/auth/password/change/', async c => {
    const { account } = c.var
    const body = await readBody(c)
    const password = readNewPassword(body)
    if ('reset_token' in body) resets.take(account, readText(body, 'reset_token'))
    else if (account.password !== null && account.password !== body.current_password)
      throw new Refusal(400, { error: 'The current password is wrong.', code: 'invalid_current_password' })
    // A changed password signs every other phone out; a first one has nobody to lock out.
    if (account.password !== null) sessions.end(account, c.req.header('Authorization'))
    account.password = password
    return c.json(userOf(account))
  })
}

function newAccount(records: Records, phone: string): Account {
  const account: Account = {
    id: nextId(records.accounts),
    phone,
    first_name: '',
    last_name: '',
    password: null,
    is_tester: false,
    is_platform_admin: false,
  }
  records.accounts.push(account)
  return account
}

/** Tokens that let their account choose a new password without the old one, once. */
export class Resets {
  readonly #tokens = new Map<string, { account: Account; endsAt: number }>()

  start(account: Account) {
    const token = randomBytes(24).toString('base64url')
    this.#tokens.set(token, { account, endsAt: Date.now() + RESET_LIFE_S * 1000 })
    return { reset_token: token, reset_expires_in: RESET_LIFE_S }
  }

  take(account: Account, token: string) {
    const reset = this.#tokens.get(token)
    if (reset?.account !== account || reset.endsAt <= Date.now())
      throw new Refusal(400, { error: 'This reset has expired.', code: 'invalid_reset_token' })
    this.#tokens.delete(token)
  }
}
