import axios, { AxiosError } from 'axios'
import type { HttpAdapter } from '@/platform/contract'
import type { Phone } from './device'
import { inBrowser } from './surroundings'

/**
 * The app's requests leave through the phone's own network. In Node they reach the world's server without a
 * socket, so that they also work on a test's clock.
 */
export function createHttpAdapter(phone: Phone): HttpAdapter {
  return request => {
    if (phone.now.online === false)
      return Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK, request))
    if (inBrowser) return axios.getAdapter('xhr')(request)
    const env = {
      fetch: (input: URL | Request | string, init?: RequestInit) => send(new Request(input, init)),
    }
    return axios.getAdapter('fetch', { env })(request)
  }

  function send(request: Request) {
    const { server } = phone
    if (!server) throw new TypeError('fetch failed: the phone is in no world with a server')
    return new Promise<Response>((resolve, reject) => {
      const { signal } = request
      const giveUp = () => reject(signal.reason)
      if (signal.aborted) return giveUp()
      signal.addEventListener('abort', giveUp)
      server
        .fetch(request)
        .then(resolve, error => {
          if (error.name !== 'ConnectionLost') console.error(error)
          reject(new TypeError('fetch failed', { cause: error }))
        })
        .finally(() => signal.removeEventListener('abort', giveUp))
    })
  }
}
