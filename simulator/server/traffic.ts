import type { MiddlewareHandler } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { Home } from '../home.ts'
import type { Row } from '../thing.ts'
import type { Env } from './answers.ts'
import type { Server } from './index.ts'

export interface SeenRequest {
  method: string
  /** Relative to the API root. */
  path: string
  query: string
  headers: Record<string, string>
  /** Parsed JSON; the plain text when it is none. */
  body: unknown
  /** The account for which the server took the sender. */
  account: number | null
  /** None while the answer is outstanding, and when there never was one. */
  status: number | null
}

/** "POST /auth/refresh/", a path for any method, or "*". */
export type Match = string

export type Fault =
  /** Never arrives. */
  | 'lose'
  /** Takes effect, but the answer never arrives. */
  | 'lose answer'
  /** Takes effect, but the answer breaks off halfway. */
  | 'cut answer'
  /** Nothing ever comes back; the phone has to give up by itself. */
  | 'hang'
  /** What stands before the server answers in its place, in HTML. */
  | 'error page'
  /** The same with a refusal, for example of foreign addresses. */
  | 'block page'
  /** Answered with status 200. */
  | 'maintenance page'
  | { lateMs: number }
  | { status: number; body?: object }

/** The phone gets no answer: what `fetch` itself throws then. */
export class ConnectionLost extends TypeError {
  override name = 'ConnectionLost'

  constructor() {
    super('Failed to fetch')
  }
}

const matches = (match: Match, { method, path }: { method: string; path: string }) =>
  match === '*' || match === path || match === `${method} ${path}`

/** Everything between phones and server: what was asked, and what goes wrong on the way. */
export class Traffic {
  offline = false
  readonly requests: SeenRequest[] = []
  readonly #planned: { match: Match; times: number; fault: Fault | Promise<void> }[] = []

  seen = (match: Match) => this.requests.filter(request => matches(match, request))

  disturb = (match: Match, fault: Fault, times = 1) => {
    this.#planned.push({ match, times, fault })
  }

  /** What was planned and didn't strike won't any more. */
  calm = () => {
    this.#planned.length = 0
  }

  hold = (match: Match) => {
    let release = () => {}
    const released = new Promise<void>(resolve => {
      release = resolve
    })
    this.#planned.push({ match, times: 1, fault: released })
    return release
  }

  readonly record: MiddlewareHandler<Env> = async (c, next) => {
    const text = await c.req.text()
    const request: SeenRequest = {
      method: c.req.method,
      path: c.req.path,
      query: new URL(c.req.url).search,
      headers: c.req.header(),
      body: parsed(text),
      account: null,
      status: null,
    }
    this.requests.push(request)
    try {
      await next()
      request.status = c.res.status
    } finally {
      request.account = c.var.account?.id ?? null
    }
  }

  readonly spoil: MiddlewareHandler<Env> = async (c, next) => {
    const fault = this.offline ? 'lose' : this.#takeFault(c.req)
    if (fault === undefined) return next()
    if (fault === 'lose') throw new ConnectionLost()
    if (fault === 'error page') return c.html('<html><body><h1>502 Bad Gateway</h1></body></html>', 502)
    if (fault === 'block page') return c.html('<html><body><h1>403 Forbidden</h1></body></html>', 403)
    if (fault === 'maintenance page') return c.html('<html><body>Back soon</body></html>')
    if (fault === 'hang') return givenUp(c.req.raw.signal)
    if (fault === 'lose answer') {
      await next()
      throw new ConnectionLost()
    }
    if (fault === 'cut answer') {
      await next()
      const text = await c.res.text()
      c.res = new Response(text.slice(0, text.length / 2), c.res)
      return
    }
    if ('status' in fault && fault.status === 204) return c.body(null, 204)
    if ('status' in fault) return c.json(fault.body ?? {}, fault.status as ContentfulStatusCode)

    await next()
    await ('lateMs' in fault ? new Promise(resolve => setTimeout(resolve, fault.lateMs)) : fault)
  }

  #takeFault(request: { method: string; path: string }) {
    const at = this.#planned.findIndex(({ match }) => matches(match, request))
    const planned = this.#planned[at]
    if (planned && --planned.times <= 0) this.#planned.splice(at, 1)
    return planned?.fault
  }
}

const givenUp = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(new ConnectionLost()), { once: true })
  })

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

export const hands = {
  seen: ({ server }: Home, match: Match) => server.seen(match),
  disturb: ({ server }: Home, match: Match, fault: Fault, times?: number) =>
    server.disturb(match, fault, times),
  setServerOffline: ({ server }: Home, offline: boolean) => {
    server.offline = offline
  },
}

export function rows(server: Server): Row[] {
  const use = (online: boolean) => {
    server.offline = !online
  }
  return [{ name: 'Server', controls: [{ label: 'Online', value: !server.offline, use }] }]
}
