import { createServer } from 'node:net'

/** On macOS two programs may share a port, each with addresses of its own. Expo refuses one that is taken on any. */
const HOSTS = [undefined, '0.0.0.0', '127.0.0.1', 'localhost']

/** The first port from `first` on that nobody listens on. */
export async function freePort(first) {
  for (const host of HOSTS) if (!(await tryPort(first, host))) return freePort(first + 1)
  return first
}

/** One that nobody else is about to take either: for runs that may begin side by side. */
export const anyPort = () => tryPort(0, 'localhost')

/** Answers the port when nobody listens on it. */
function tryPort(port, host) {
  return new Promise(resolve => {
    const probe = createServer()
    probe.once('error', () => resolve(undefined))
    probe.listen(port, host, () => {
      const { port: taken } = probe.address()
      probe.close(() => resolve(taken))
    })
  })
}
