/**
 * The simulated server. It answers the real paths under every address that holds "/api/v2", keeps its records in
 * memory and refuses what a server refuses. Its clock is `Date.now()`, so a test's fake timers steer it.
 *
 *   const server = createServer()
 *   await server.fetch(new Request('http://server/api/v2/auth/otp/request/', { method: 'POST', body: … }))
 *   server.codeFor('989121234567')                      // what the SMS said
 *   server.expireTokens()                               // the next request gets a 401, a refresh still works
 *   server.disturb('POST /auth/refresh/', 'lose answer')
 *   const answer = server.hold('POST /auth/refresh/')   // takes effect at once, answers when `answer()` is called
 *   expect(server.seen('POST /auth/refresh/')).toHaveLength(1)
 *
 * `createHome()` of home.ts gives it a family, and hubs that carry out what it passes on.
 */
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { type Env, Refusal } from './answers.ts'
import { accountAuth, publicAuth, Resets } from './auth.ts'
import { control } from './control.ts'
import { devices } from './devices.ts'
import { houses } from './houses.ts'
import type { ServerHubs } from './hubs.ts'
import { installer } from './installer.ts'
import { phoneKeys } from './keys.ts'
import { Lists, listRequests } from './lists.ts'
import type { Records } from './records.ts'
import { reports } from './reports.ts'
import { Sessions, type Sms, SmsCodes } from './sessions.ts'
import { Traffic } from './traffic.ts'

export { household } from './household.ts'
export type { ServerHub, ServerHubs } from './hubs.ts'
export type { Records } from './records.ts'
export type { Sms } from './sessions.ts'
export { ConnectionLost, type Fault, type SeenRequest } from './traffic.ts'

export type Server = ReturnType<typeof createServer>

export interface ServerOptions {
  /** What the server knows at first; `household()` has a family with five hubs. */
  records?: Records
  hubs?: ServerHubs
  /** Told of every SMS that goes out. */
  onSms?: (sms: Sms) => void
}

export function createServer({ records = emptyRecords(), hubs = new Map(), onSms }: ServerOptions = {}) {
  const traffic = new Traffic()
  const sessions = new Sessions()
  const sms: Sms[] = []
  const codes = new SmsCodes(message => {
    sms.push(message)
    onSms?.(message)
  })
  const settings = {
    installerPin: '246810',
    policy: {
      min: { version: '1.0.0', build: '35' },
      latest: { version: '1.0.0', build: '35' },
      android_url: '',
      ios_url: '',
      notes: '',
    },
  }
  const gate = { records, sessions, codes }
  const resets = new Resets()

  const app = new Hono<Env>({ getPath: request => new URL(request.url).pathname.split('/api/v2')[1] ?? '' })
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json(error.body, error.status)
    throw error
  })
  app.notFound(c => c.json({ detail: 'Not found.' }, 404))

  app.use(cors({ exposeHeaders: ['Date'] }))
  app.use(async (c, next) => {
    await next()
    c.header('Date', new Date().toUTCString())
  })
  app.use(traffic.record, traffic.spoil)

  app.get('/app/version', c => c.json(settings.policy))
  publicAuth(app, gate, resets)

  app.use(async (c, next) => {
    const account = sessions.accountOf(c.req.header('Authorization'))
    if (!account) throw new Refusal(401, { detail: 'Given token not valid.', code: 'token_not_valid' })
    c.set('account', account)
    await next()
  })
  accountAuth(app, gate, resets)
  installer(app, settings)
  houses(app, records)
  phoneKeys(app, records)
  const lists = new Lists(records)
  devices(app, records, hubs, lists)
  listRequests(app, records, lists)
  control(app, records, hubs, lists)
  reports(app, records)

  return {
    /** Answers a request; rejects with `ConnectionLost` when the phone is to get no answer. */
    fetch: async (request: Request): Promise<Response> => app.fetch(request),
    records,
    settings,
    tokenRules: sessions.rules,

    sms,
    /** The newest code that went to this number. */
    codeFor: (phone: string) =>
      sms.findLast(message => message.phone === phone)?.text.match(/\d{5}/)?.[0] ?? '',

    expireTokens: () => sessions.expire(),
    /** Ends everybody's session: a refresh is refused too. */
    endSessions: () => sessions.end(),

    requests: traffic.requests,
    seen: traffic.seen,
    /** Spoils the next matching request, or the next few. */
    disturb: traffic.disturb,
    /** Lets the next matching request take effect and keeps its answer until the returned function is called. */
    hold: traffic.hold,
    /** While true, no phone reaches the server. */
    get offline() {
      return traffic.offline
    },
    set offline(offline: boolean) {
      traffic.offline = offline
    },
  }
}

const emptyRecords = (): Records => ({ accounts: [], keys: [], houses: [], devices: [], events: [] })
