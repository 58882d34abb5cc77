import { type Body, fieldError, readBody, readText } from './answers.ts'
import type { Server } from './index.ts'
import type { Session } from './sessions.ts'
import type { App } from './subject.ts'

/** The kinds of notices that a person can switch off. */
export type NoticeKind = 'unlock' | 'leftOpen' | 'access' | 'invite' | 'alarm'

export interface PushedNotice {
  title: string
  body: string
  channel: string
  data: Record<string, unknown>
}

/** Where the notices of an account go; a phone belongs to whoever signed in on it last. */
interface Address {
  account: number
  token: string
  prefs: Partial<Record<NoticeKind, boolean>>
  /** The sign-in that has named it. */
  session?: Session
}

export const records = () => ({ pushAddresses: [] as Address[] })

export function requests(app: App, { records, sessions }: Server) {
  app.post('/notifications/register/', async c => {
    const body = await readBody(c)
    const token = readText(body, 'token')
    records.pushAddresses = records.pushAddresses.filter(address => address.token !== token)
    const session = sessions.of(c.req.header('Authorization'))
    records.pushAddresses.push({ account: c.var.account.id, token, prefs: readPrefs(body), session })
    return c.json({})
  })

  app.patch('/notifications/prefs/', async c => {
    const body = await readBody(c)
    const prefs = readPrefs(body)
    for (const address of records.pushAddresses)
      if (address.account === c.var.account.id && (!('token' in body) || address.token === body.token))
        Object.assign(address.prefs, prefs)
    return c.json({ prefs })
  })
}

function readPrefs({ prefs }: Body): Address['prefs'] {
  if (typeof prefs !== 'object' || prefs === null) throw fieldError('prefs', 'This field is required.')
  return prefs
}

/** Sends a notice to every phone on which one of these people is signed in and wants it. */
export function notify(
  server: Server,
  people: number[],
  kind: NoticeKind,
  notice: Omit<PushedNotice, 'channel'>,
) {
  for (const { account, token, prefs, session } of server.records.pushAddresses)
    if (people.includes(account) && prefs[kind] !== false && (!session || server.sessions.isOpen(session)))
      server.onPush?.(token, { ...notice, channel: kind === 'alarm' ? 'alarm' : 'default' })
}
