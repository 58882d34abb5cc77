import type { Context } from 'hono'
import { type Account, type Event, nextId, type Records } from './records.ts'

const PAGE = 20

/** One page of the matching events, newest first. */
export function eventPage(c: Context, records: Records, matches: (event: Event) => boolean) {
  const page = Number(c.req.query('page') ?? 1)
  const events = records.events.filter(matches).sort((a, b) => b.created_at.localeCompare(a.created_at))
  return {
    count: events.length,
    next: events.length > page * PAGE ? `?page=${page + 1}` : null,
    results: events.slice((page - 1) * PAGE, page * PAGE).map(({ account, ...event }) => {
      const actor = records.accounts.find(({ id }) => id === account)
      return {
        ...event,
        user: actor?.phone ?? null,
        user_name: actor ? `${actor.first_name} ${actor.last_name}`.trim() || actor.phone : null,
        ip_address: null,
      }
    }),
  }
}

export function logEvent(
  records: Records,
  account: Account | null,
  event: Pick<Event, 'event_type'> & Partial<Event>,
) {
  records.events.push({
    id: nextId(records.events),
    event_data: {},
    created_at: new Date().toISOString(),
    device: null,
    endpoint: null,
    house: null,
    ...event,
    account: account?.id ?? null,
  })
}
