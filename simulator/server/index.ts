/**
 * The simulated server. It answers the real paths under every address that holds "/api/v2", keeps its records in
 * memory and refuses what a server refuses. Its clock is `worldTime()`, so a test's fake timers steer it.
 *
 *   const server = createServer()
 *   await server.fetch(new Request('http://server/api/v2/auth/otp/request/', { method: 'POST', body: … }))
 *   server.codeFor('989121234567')                      // what the SMS said
 *   server.expireTokens()                               // the next request gets a 401, a refresh still works
 *   server.disturb('POST /auth/refresh/', 'lose answer')
 *   const answer = server.hold('POST /auth/refresh/')   // takes effect at once, answers when `answer()` is called
 *   expect(server.seen('POST /auth/refresh/')).toHaveLength(1)
 *
 * `createHome()` of home.ts gives it a family, and hubs that carry out what it passes on. What it can do lies in one
 * file for each subject, joined in subjects.ts.
 */

import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { worldTime } from '../clock.ts'
import { Signal } from '../signal.ts'
import { type Env, Refusal } from './answers.ts'
import type { Device } from './devices.ts'
import { hear } from './doors.ts'
import type { ServerHubs } from './hubs.ts'
import type { PushedNotice } from './push.ts'
import { Sessions, type Sms, SmsCodes } from './sessions.ts'
import { newRecords, type Records, SUBJECTS } from './subjects.ts'
import { Traffic } from './traffic.ts'

export { household } from './household.ts'
export type { ServerHubs } from './hubs.ts'
export type { Sms } from './sessions.ts'
export type { Records } from './subjects.ts'
export { ConnectionLost, type Fault } from './traffic.ts'

export interface ServerOptions {
  /** What the server knows at first; `household()` has a family with five hubs. */
  records?: Partial<Records>
  hubs?: ServerHubs
  /** Told of every SMS that goes out. */
  onSms?: (sms: Sms) => void
  /** Told of every notice, with the token of the phone that it goes to. */
  onPush?: (token: string, notice: PushedNotice) => void
}

export class Server {
  readonly records: Records
  readonly hubs: ServerHubs
  readonly sessions = new Sessions()
  readonly sms: Sms[] = []
  readonly codes = new SmsCodes(message => this.sendSms(message))
  /** The server has learnt that a door was opened or closed. */
  readonly doorMoved = new Signal<{ device: Device; open: boolean }>()
  readonly onPush: ServerOptions['onPush']
  readonly #onSms: ServerOptions['onSms']
  readonly #traffic = new Traffic()
  readonly #app = new Hono<Env>({
    getPath: request => new URL(request.url).pathname.split('/api/v2')[1] ?? '',
  })

  constructor({ records, hubs = new Map(), onSms, onPush }: ServerOptions = {}) {
    this.records = { ...newRecords(), ...records }
    this.hubs = hubs
    this.#onSms = onSms
    this.onPush = onPush

    const app = this.#app
    app.onError((error, c) => {
      if (error instanceof Refusal) return c.json(error.body, error.status)
      throw error
    })
    app.notFound(c => c.json({ detail: 'Not found.' }, 404))
    app.use(cors({ exposeHeaders: ['Date'] }))
    app.use(async (c, next) => {
      await next()
      c.header('Date', new Date(worldTime()).toUTCString())
    })
    app.use(this.#traffic.record, this.#traffic.spoil)
    app.use(async (_, next) => {
      this.catchUp()
      await next()
      this.catchUp()
    })

    for (const subject of SUBJECTS) subject.open?.(app, this)
    app.use(async (c, next) => {
      const account = this.sessions.of(c.req.header('Authorization'))?.account
      if (!account) throw new Refusal(401, { detail: 'Given token not valid.', code: 'token_not_valid' })
      c.set('account', account)
      await next()
    })
    for (const subject of SUBJECTS) subject.requests?.(app, this)
  }

  /** Answers a request; rejects with `ConnectionLost` when the phone is to get no answer. */
  fetch = async (request: Request): Promise<Response> => this.#app.fetch(request)

  /** A hub in the world has something to tell. */
  hear(hubId: string) {
    const device = this.records.devices.find(({ device_id }) => device_id === hubId)
    if (!device) return
    this.catchUp()
    hear(this, device)
    this.catchUp()
  }

  /** Does what has fallen due by itself. */
  catchUp() {
    for (const subject of SUBJECTS) subject.catchUp?.(this)
  }

  /** What a person at the page beside the phone can do to it. */
  rows() {
    return SUBJECTS.flatMap(subject => subject.rows?.(this) ?? [])
  }

  sendSms(message: Sms) {
    this.sms.push(message)
    this.#onSms?.(message)
  }

  /** The newest code that went to this number. */
  codeFor(phone: string) {
    return this.sms.findLast(message => message.phone === phone)?.text.match(/\d{5,}/)?.[0] ?? ''
  }

  readonly tokenRules = this.sessions.rules

  expireTokens() {
    this.sessions.expire()
  }

  /** Ends everybody's session: a refresh is refused too. */
  endSessions() {
    this.sessions.end()
  }

  readonly requests = this.#traffic.requests
  readonly seen = this.#traffic.seen
  /** Spoils the next matching request, or the next few. */
  readonly disturb = this.#traffic.disturb
  readonly calm = this.#traffic.calm
  /** Lets the next matching request take effect and keeps its answer until the returned function is called. */
  readonly hold = this.#traffic.hold

  /** While true, no phone reaches the server. */
  get offline() {
    return this.#traffic.offline
  }

  set offline(offline: boolean) {
    this.#traffic.offline = offline
  }
}

export const createServer = (options?: ServerOptions) => new Server(options)
