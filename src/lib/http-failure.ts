import { isAxiosError, isCancel } from 'axios'
import { isRecord } from './is-record'

interface Answer {
  status?: number
  data?: unknown
  headers?: Readonly<Record<string, unknown>>
}

/** What a failed request holds of the server's answer, if it got one. */
const answerTo = (error: unknown): Answer | undefined =>
  (error as { response?: Answer } | null | undefined)?.response

/** What something on the way puts in place of the server's answer: during maintenance, or to block foreign addresses. */
export const isPage = ({ data, headers }: Answer) =>
  typeof data === 'string' && data !== '' && !/json/i.test(String(headers?.['content-type']))

const BAD_GATEWAY = 502
const TOO_MANY_REQUESTS = 429

/**
 * None when the request got no answer. What a page refuses, the server doesn't: nobody is signed out for it, and no
 * report is given up.
 */
export function httpStatusOf(error: unknown): number | undefined {
  const answer = answerTo(error)
  return answer && answer.status !== TOO_MANY_REQUESTS && isPage(answer) ? BAD_GATEWAY : answer?.status
}

/** Whether a request came no further than the way there: nothing has answered, or what lies before the server. */
export const isOutOfReach = (failure: unknown) =>
  isNetworkError(failure) || (httpStatusOf(failure) === BAD_GATEWAY && !isRecord(errorBodyOf(failure)))

/** Whether the server may have done what it was asked for: it gave no answer, or failed. */
export const isUnclear = (failure: unknown) => (httpStatusOf(failure) ?? 500) >= 500

/** As it came: an object of the API, or the page of whatever stands before the server. */
export const errorBodyOf = (error: unknown) => answerTo(error)?.data

/** The server's own word for why it refused, where it has one. */
export function errorCodeOf(error: unknown): unknown {
  const body = errorBodyOf(error)
  return isRecord(body) ? body.code : undefined
}

const NO_ANSWER_CODES = ['ERR_NETWORK', 'ECONNABORTED', 'ETIMEDOUT']

/** Whether a request got no answer from the server. */
export function isNetworkError(failure: unknown): boolean {
  if (!isAxiosError(failure) || failure.response || isCancel(failure)) return false
  return NO_ANSWER_CODES.includes(failure.code ?? '') || failure.request !== undefined
}
