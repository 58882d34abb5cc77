import { isRecord } from './is-record'

interface Answer {
  status?: number
  data?: unknown
}

/** What a failed request holds of the server's answer, if it got one. */
const answerTo = (error: unknown): Answer | undefined =>
  (error as { response?: Answer } | null | undefined)?.response

/** None when the request got no answer. */
export const httpStatusOf = (error: unknown) => answerTo(error)?.status

/** As it came: an object of the API, or the page of whatever stands before the server. */
export const errorBodyOf = (error: unknown) => answerTo(error)?.data

/** The server's own word for why it refused, where it has one. */
export function errorCodeOf(error: unknown): unknown {
  const body = errorBodyOf(error)
  return isRecord(body) ? body.code : undefined
}
