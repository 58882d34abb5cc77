import axios, { AxiosError, type AxiosResponse } from 'axios'
import { config, facts, httpAdapter } from '@/platform'

export const CONNECTION = {
  baseURL: `${config.serverOrigin}/api/v2`,
  adapter: httpAdapter,
  timeout: 15_000,
}

/** For what manages the session itself: no bearer token, no identity, no second try. */
export const bareClient = axios.create({
  ...CONNECTION,
  headers: facts.IS_WEB ? { 'X-App-Plat': 'web' } : {},
})

bareClient.interceptors.response.use(requireAnswer)

/** A page that something on the way puts in place of the server's answer, for example during maintenance, is none. */
export function requireAnswer(response: AxiosResponse): AxiosResponse {
  const { data, headers, config: request } = response
  const isPage = typeof data === 'string' && data !== '' && !/json/i.test(String(headers['content-type']))
  if (isPage) throw new AxiosError('A page in place of an answer', AxiosError.ERR_BAD_RESPONSE, request)
  return response
}
