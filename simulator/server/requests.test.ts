/*
 * Keeps the requests in the docs in step with the server's own, by comparing the table rows of the
 * page with the routes registered on a bare app.
 */
import { readFileSync } from 'node:fs'
import { Hono } from 'hono'
import { expect, test } from 'vitest'
import type { Env } from './answers.ts'
import { createServer } from './index.ts'
import { SUBJECTS } from './subjects.ts'

test('docs/requests.md lists each request that the server answers', () => {
  const server = createServer()
  const app = new Hono<Env>()
  for (const { open, requests } of SUBJECTS) {
    open?.(app, server)
    requests?.(app, server)
  }
  const page = readFileSync(new URL('../../docs/requests.md', import.meta.url), 'utf8')
  // A row that starts with "| `GET /houses/`" yields "GET /houses/".
  const listed = page.match(/(?<=^\| `)[A-Z]+ \/[^`]*/gm) ?? []
  expect(listed.sort()).toEqual(app.routes.map(({ method, path }) => `${method} ${path}`).sort())
})
