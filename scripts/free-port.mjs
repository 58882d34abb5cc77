import { createServer } from 'node:net'

/** The first port from `first` on that nobody listens on, on whatever address: macOS lets two share a port. */
export async function freePort(first) {
  for (let port = first; ; port++)
    if ((await tryPort(port)) && (await tryPort(port, 'localhost'))) return port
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
