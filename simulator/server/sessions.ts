import { randomBytes, randomInt } from 'node:crypto'
import { worldTime } from '../clock.ts'
import type { Account } from './accounts.ts'
import { Refusal } from './answers.ts'

const newToken = () => randomBytes(24).toString('base64url')

export interface Session {
  account: Account
  refresh: Set<string>
  endsAt: number
}

/** Who is signed in, by the tokens that were handed out. */
export class Sessions {
  /** How long tokens live, and what the answer to a refresh looks like. */
  readonly rules = {
    accessMs: 15 * 60_000,
    refreshMs: 365 * 86_400_000,
    accessField: 'access' as 'access' | 'token',
    newRefreshToken: true,
  }
  readonly #sessions = new Set<Session>()
  readonly #access = new Map<string, { session: Session; endsAt: number }>()

  signIn(account: Account) {
    const session = { account, refresh: new Set([newToken()]), endsAt: worldTime() + this.rules.refreshMs }
    this.#sessions.add(session)
    return { token: this.#grantAccess(session), refresh: [...session.refresh][0]! }
  }

  /** The earlier refresh token stays good: the phone may never have received this answer. */
  refresh(refresh: string) {
    const session = this.#byRefresh(refresh)
    if (!session || session.endsAt <= worldTime())
      throw new Refusal(401, { detail: 'Token is invalid or expired', code: 'token_not_valid' })
    session.endsAt = worldTime() + this.rules.refreshMs
    const answer = { [this.rules.accessField]: this.#grantAccess(session) }
    if (!this.rules.newRefreshToken) return answer
    const next = newToken()
    session.refresh.add(next)
    return { ...answer, refresh: next }
  }

  of(authorization: string | undefined): Session | undefined {
    const access = this.#access.get(authorization?.replace(/^Bearer /, '') ?? '')
    return access && access.endsAt > worldTime() ? access.session : undefined
  }

  signOut(refresh: string) {
    const session = this.#byRefresh(refresh)
    if (session) this.close(session)
  }

  isOpen = (session: Session) => this.#sessions.has(session)

  close(session: Session) {
    this.#sessions.delete(session)
    for (const [token, access] of this.#access) if (access.session === session) this.#access.delete(token)
  }

  /** Ends the sessions of one account, or of everybody; `except` names a bearer token that stays good. */
  end(account?: Account, except?: string) {
    const kept = this.of(except)
    for (const session of this.#sessions)
      if (session !== kept && (!account || session.account === account)) this.close(session)
  }

  /** Access tokens stop working now; refresh tokens go on. */
  expire() {
    this.#access.clear()
  }

  #grantAccess(session: Session) {
    const token = newToken()
    this.#access.set(token, { session, endsAt: worldTime() + this.rules.accessMs })
    return token
  }

  #byRefresh(refresh: string) {
    for (const session of this.#sessions) if (session.refresh.has(refresh)) return session
    return undefined
  }
}

export interface Sms {
  phone: string
  text: string
  at: number
}

const CODE_LIFE_MS = 5 * 60_000
const CODE_TRIES = 5
const CODE_COOLDOWN_S = 60

/** The codes that go out by SMS, one at a time for each number and purpose. */
export class SmsCodes {
  readonly #sent = new Map<string, { code: string; at: number; triesLeft: number }>()
  readonly #send: (sms: Sms) => void

  constructor(send: (sms: Sms) => void) {
    this.#send = send
  }

  request(phone: string, purpose: string, digits = 5) {
    const last = this.#sent.get(phone + purpose)
    const waitMs = last ? last.at + CODE_COOLDOWN_S * 1000 - worldTime() : 0
    if (waitMs > 0)
      throw new Refusal(429, {
        error: 'An SMS was just sent. Please try again in a moment.',
        retry_after: Math.ceil(waitMs / 1000),
      })
    const code = String(randomInt(10 ** (digits - 1), 10 ** digits))
    this.#sent.set(phone + purpose, { code, at: worldTime(), triesLeft: CODE_TRIES })
    this.#send({ phone, text: `Zemi: your code is ${code}`, at: worldTime() })
    return { cooldown: CODE_COOLDOWN_S }
  }

  /** Uses a code up, or refuses it. */
  take(phone: string, purpose: string, code: string) {
    const sent = this.#sent.get(phone + purpose)
    if (sent && sent.triesLeft === 0) throw new Refusal(429, { error: 'Too many wrong codes.' })
    if (!sent || sent.code !== code || worldTime() - sent.at > CODE_LIFE_MS) {
      if (sent) sent.triesLeft--
      throw new Refusal(400, { error: 'This code is wrong or has expired.', code: 'invalid_code' })
    }
    this.#sent.delete(phone + purpose)
  }
}
