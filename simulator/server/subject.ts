import type { Hono } from 'hono'
import type { Row } from '../thing.ts'
import type { Env } from './answers.ts'
import type { Server } from './index.ts'

export type App = Hono<Env>

/**
 * What the file of a subject exports, each only as far as it has it. A new subject is such a file and its name in
 * `subjects.ts`.
 */
export interface Subject {
  /** What it keeps, in a server that nobody has used yet. */
  records?(): object
  /** Its requests that need nobody to be signed in. */
  open?(app: App, server: Server): void
  /** Its requests of the person in `c.var.account`. */
  requests?(app: App, server: Server): void
  /** Does what has fallen due by itself: before and after each request, and whenever a hub tells something. */
  catchUp?(server: Server): void
  /** What a person at the page beside the phone can do to it. */
  rows?(server: Server): Row[]
  /** What a test in another process can do to it (hands.ts). */
  hands?: object
}
