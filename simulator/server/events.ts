import { worldTimeIso } from '../clock.ts'
import { openDevice } from './access.ts'
import { type Account, nameOf } from './accounts.ts'
import type { Context } from './answers.ts'
import type { Server } from './index.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

export interface Event {
  id: number
  event_type: string
  event_data: Record<string, unknown>
  account: number | null
  created_at: string
  device: number | null
  endpoint: number | null
  house: number | null
}

export const records = () => ({
  events: [] as Event[],
  /** Without pages a hub's events come as one list, as older servers send them. */
  eventPages: true,
})

export function requests(app: App, server: Server) {
  app.get('/devices/:device/events/', c => {
    const { device, grant } = openDevice(server, c.var.account, c.req.param('device'))
    const endpoint = c.req.query('endpoint')
    // In a flat that is let, no guest reads who came before.
    const since = grant.role === 'owner' ? '' : grant.created_at
    const page = eventPage(
      c,
      server,
      event =>
        event.device === device.id &&
        event.created_at >= since &&
        (!endpoint || String(event.endpoint) === endpoint),
    )
    return server.records.eventPages ? c.json(page) : c.json(page.results)
  })

  app.get('/devices/events/mine/', c => {
    const { id } = c.var.account
    return c.json(
      eventPage(
        c,
        server,
        ({ account, event_type, event_data }) =>
          !event_type.startsWith('door_') && (account === id || event_data.target_user_id === id),
      ),
    )
  })
}

const PAGE = 20

/** One page of the matching events, newest first. */
export function eventPage(c: Context, { records }: Server, matches: (event: Event) => boolean) {
  const page = Number(c.req.query('page') ?? 1)
  const events = records.events.filter(matches).sort((a, b) => b.created_at.localeCompare(a.created_at))
  return {
    count: events.length,
    next: events.length > page * PAGE ? `?page=${page + 1}` : null,
    results: events.slice((page - 1) * PAGE, page * PAGE).map(({ account, ...event }) => {
      const actor = records.accounts.find(({ id }) => id === account)
      const former = records.formerPeople.find(({ id }) => id === account)
      return {
        ...event,
        user: actor?.phone ?? null,
        user_name: actor ? nameOf(actor) : (former?.name ?? null),
        ip_address: null,
      }
    }),
  }
}

export function logEvent(
  { records }: Pick<Server, 'records'>,
  account: Account | null,
  event: Pick<Event, 'event_type'> & Partial<Event>,
): Event {
  const logged = {
    id: nextId(records.events),
    event_data: {},
    created_at: worldTimeIso(),
    device: null,
    endpoint: null,
    house: null,
    ...event,
    account: account?.id ?? null,
  }
  records.events.push(logged)
  return logged
}
