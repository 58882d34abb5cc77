import axios, {
  type AxiosError,
  type AxiosRequestConfig,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
} from 'axios'
import { stopwatch } from '@/lib/deadline'
import { facts, updates } from '@/platform'
import { markAuthed } from '../keys/unlock-lease'
import { getOtaErrorHeader } from '../update-policy/ota-breadcrumb'
import { canUseScopedFirmware } from '../update-policy/scoped-firmware'
import { currentSession, useAuthStore } from './auth-store'
import { CONNECTION, requireAnswer } from './bare-client'
import { wouldProveAccount } from './deletion'
import { noteServerDate } from './server-clock'
import { refreshSession } from './session'
import { device, tokens } from './sign-in-storage'
import { finishWebLogout } from './web-logout'

declare module 'axios' {
  interface AxiosRequestConfig {
    /** A 401 goes to the caller, without refresh or sign-out. */
    _skipAccountAuthRetry?: boolean
    /** Set by the client: the sign-in that the request belongs to. */
    _session?: number
    /** Set by the client: the request went out again with a refreshed token. */
    _refreshed?: boolean
    /** Set by the client: how long ago the request was made. */
    _age?: () => number
    /** A good answer proves that the account was not deleted. Set by the client, but for what the server tells anybody. */
    _provesAccount?: boolean
  }
}

/** How long a caller waits, where that is shorter than the client would. */
export type RequestLimits = Pick<AxiosRequestConfig, 'signal' | 'timeout' | 'onDownloadProgress'>

const IDENTITY = {
  'X-App-Plat': facts.platform,
  'X-App-OS': [facts.osName, facts.osVersion].filter(Boolean).join(' '),
  'X-App-Ver': facts.versionName,
  'X-App-Build': facts.buildNumber,
  'X-App-Rtv': updates.runtimeVersion,
  'X-App-Update': updates.updateId ?? 'embedded',
  'X-App-Caps': 'sensor-spots,unlock-retry',
  'X-Allowlist-V3': canUseScopedFirmware() ? '1' : '',
}

const PROMPT_MS = 5000

/** A slower answer, or one that the phone has slept on, tells no time. */
export const isPrompt = ({ config }: AxiosResponse) => (config._age?.() ?? 0) < PROMPT_MS

/** Every request of the app goes through here; screens and stores call the functions of `api-client`. */
export const client = axios.create({ ...CONNECTION, headers: { 'Content-Type': 'application/json' } })

// Synchronous: a request takes the tokens of the moment in which it is made, also when they are cleared right after.
client.interceptors.request.use(prepare, null, { synchronous: true })

client.interceptors.response.use(response => {
  const answer = requireAnswer(response)
  markAuthed()
  const { _provesAccount, _session } = answer.config
  if (_provesAccount && _session === currentSession()) useAuthStore.getState().setMayBeDeleted(false)
  if (isPrompt(answer)) noteServerDate(answer.headers.date)
  return answer
}, sendAgain)

if (facts.IS_WEB) {
  client.interceptors.request.use(async request => {
    await finishWebLogout()
    return request
  })
}

function prepare(request: InternalAxiosRequestConfig) {
  request._session ??= currentSession()
  request._age = stopwatch()
  request._provesAccount ??= wouldProveAccount()
  const access = tokens.access()
  if (access && !request.headers.has('Authorization')) request.headers.set('Authorization', bearer(access))
  const identity = { ...IDENTITY, 'X-Device-Id': device.id(), 'X-App-Ota-Err': getOtaErrorHeader() }
  for (const [name, value] of Object.entries(identity)) if (value) request.headers.set(name, value)
  return request
}

/** Repeats a request whose access token has expired; any other failure goes to the caller. */
async function sendAgain(error: AxiosError) {
  const request = error.config
  if (error.response?.status !== 401 || !request || request._refreshed || request._skipAccountAuthRetry)
    throw error

  const session = request._session ?? 0
  const sent = request.headers.get('Authorization')
  // Requests of the first moments go out before the stored tokens are read.
  try {
    await tokens.hydrate()
  } catch {
    throw error
  }
  if (session !== currentSession()) throw error

  const held = tokens.access()
  const isOutdated = held !== undefined && bearer(held) !== sent
  const access = isOutdated ? held : await refreshSession(session)
  if (!access || session !== currentSession()) throw error

  // A request that went out without any token may yet find that the stored one has expired.
  request._refreshed = !isOutdated || Boolean(sent)
  request.headers.set('Authorization', bearer(access))
  return client(request)
}

const bearer = (access: string) => `Bearer ${access}`

/** The server refused the old access token, and a new one couldn't be had. With a new one, a 401 is a refusal. */
export const lacksToken = (error: unknown) =>
  axios.isAxiosError(error) && error.response?.status === 401 && !error.config?._refreshed
