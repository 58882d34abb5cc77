import { randomBytes } from 'node:crypto'
import type { Hono } from 'hono'
import { type Env, Refusal, readBody, readText } from './answers.ts'
import type { Account } from './records.ts'

const WRONG_PINS = 5
const PIN_LOCK_MS = 15 * 60_000
const TOKEN_LIFE_S = 7200

/** The PIN with which an installer gets at a hub's radio codes for a while. */
export function installer(app: Hono<Env>, settings: { installerPin: string }) {
  const tries = new Map<Account, { wrong: number; lockedUntil: number }>()
  const tokens = new Map<string, { account: Account; endsAt: number }>()

  app.post('/installer/unlock/', async c => {
    const { account } = c.var
    const pin = readText(await readBody(c), 'pin')
    const { wrong, lockedUntil } = tries.get(account) ?? { wrong: 0, lockedUntil: 0 }
    if (lockedUntil > Date.now()) throw locked(lockedUntil)
    if (pin === settings.installerPin) {
      tries.delete(account)
      const token = randomBytes(24).toString('base64url')
      tokens.set(token, { account, endsAt: Date.now() + TOKEN_LIFE_S * 1000 })
      return c.json({ token, expires_in: TOKEN_LIFE_S })
    }
    const attempts_left = WRONG_PINS - wrong - 1
    if (attempts_left > 0) {
      tries.set(account, { wrong: wrong + 1, lockedUntil: 0 })
      throw new Refusal(403, { error: 'wrong_pin', attempts_left })
    }
    const until = Date.now() + PIN_LOCK_MS
    tries.set(account, { wrong: 0, lockedUntil: until })
    throw locked(until)
  })

  app.get('/installer/verify/', c => {
    const sent = c.req.header('X-Installer-Token')
    if (!sent) throw new Refusal(403, { error: 'installer_token_required' })
    const token = tokens.get(sent)
    if (token?.account !== c.var.account || token.endsAt <= Date.now())
      throw new Refusal(403, { error: 'installer_token_invalid' })
    return c.json({})
  })
}

const locked = (until: number) =>
  new Refusal(429, { error: 'locked', retry_after: Math.ceil((until - Date.now()) / 1000) })
