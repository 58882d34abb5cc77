import type { Context as AnyContext } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { Account } from './accounts.ts'

/** What a request carries once it has been let in. */
export interface Env {
  Variables: { account: Account }
}

export type Context = AnyContext<Env>

export type Body = Record<string, unknown>

/** Thrown anywhere, answered once. The body has `error`, else `detail`, else a list of texts for each bad field. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode
  readonly body: Body

  constructor(status: ContentfulStatusCode, body: Body) {
    super(`refused with ${status}`)
    this.status = status
    this.body = body
  }
}

export const fieldError = (field: string, text: string) => new Refusal(400, { [field]: [text] })
export const notFound = () => new Refusal(404, { detail: 'Not found.' })
export const forbidden = () => new Refusal(403, { detail: 'You do not have permission to do this.' })

/** The JSON object that was sent; an empty one for a request without a body. */
export async function readBody(c: Context): Promise<Body> {
  const text = await c.req.text()
  if (!text) return {}
  try {
    const body: unknown = JSON.parse(text)
    if (typeof body === 'object' && body !== null && !Array.isArray(body)) return body as Body
  } catch {
    // refused below
  }
  throw new Refusal(400, { detail: 'JSON parse error.' })
}

export function readText(body: Body, field: string, maxLength = 255): string {
  const value = body[field]
  if (value === undefined || value === null) throw fieldError(field, 'This field is required.')
  if (typeof value !== 'string') throw fieldError(field, 'Not a valid string.')
  if (value.length > maxLength)
    throw fieldError(field, `Ensure this field has no more than ${maxLength} characters.`)
  return value
}
