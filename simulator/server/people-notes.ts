import { type Body, readBody } from './answers.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

/** Notes and lists of people, one document for each account, kept as the app writes it. */
export const records = () => ({ peopleNotes: new Map<number, Body>() })

export function requests(app: App, { records: { peopleNotes } }: Server) {
  app.get('/users/people-meta/', c => c.json(peopleNotes.get(c.var.account.id) ?? {}))

  app.put('/users/people-meta/', async c => {
    const notes = await readBody(c)
    peopleNotes.set(c.var.account.id, notes)
    return c.json(notes)
  })
}
