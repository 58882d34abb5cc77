import axios from 'axios'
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
