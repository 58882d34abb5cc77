import { randomBytes } from 'node:crypto'
import { worldTime } from '../clock.ts'
import { type Context, Refusal, readBody, readText } from './answers.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

const WRONG_PINS = 5
const PIN_LOCK_MS = 15 * 60_000
const TOKEN_LIFE_S = 7200

export const records = () => ({
  installer: {
    pin: '246810',
    /** By account id. */
    tries: new Map<number, { wrong: number; lockedUntil: number }>(),
    tokens: new Map<string, { account: number; endsAt: number }>(),
  },
})

/** The PIN with which an installer gets at a hub's radio codes for a while. */
export function requests(app: App, server: Server) {
  const { installer } = server.records

  app.post('/installer/unlock/', async c => {
    const { id } = c.var.account
    const pin = readText(await readBody(c), 'pin')
    const { wrong, lockedUntil } = installer.tries.get(id) ?? { wrong: 0, lockedUntil: 0 }
    if (lockedUntil > worldTime()) throw locked(lockedUntil)
    if (pin === installer.pin) {
      installer.tries.delete(id)
      const token = randomBytes(24).toString('base64url')
      installer.tokens.set(token, { account: id, endsAt: worldTime() + TOKEN_LIFE_S * 1000 })
      return c.json({ token, expires_in: TOKEN_LIFE_S })
    }
    const attempts_left = WRONG_PINS - wrong - 1
    if (attempts_left > 0) {
      installer.tries.set(id, { wrong: wrong + 1, lockedUntil: 0 })
      throw new Refusal(403, { error: 'wrong_pin', attempts_left })
    }
    const until = worldTime() + PIN_LOCK_MS
    installer.tries.set(id, { wrong: 0, lockedUntil: until })
    throw locked(until)
  })

  app.get('/installer/verify/', c => {
    needInstaller(c, server)
    return c.json({})
  })
}

/** Refuses a request that doesn't carry the token of its own account. */
export function needInstaller(c: Context, { records }: Server) {
  const sent = c.req.header('X-Installer-Token')
  if (!sent) throw new Refusal(403, { error: 'installer_token_required' })
  const token = records.installer.tokens.get(sent)
  if (token?.account !== c.var.account.id || token.endsAt <= worldTime())
    throw new Refusal(403, { error: 'installer_token_invalid' })
}

const locked = (until: number) =>
  new Refusal(429, { error: 'locked', retry_after: Math.ceil((until - worldTime()) / 1000) })
