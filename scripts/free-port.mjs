import { createServer } from 'node:net'

/** The first port from `first` on that nobody listens on. */
export async function freePort(first) {
  for (let port = first; ; port++) if (await tryPort(port)) return port
}

/** One that nobody else is about to take either: for runs that may begin side by side. */
export const anyPort = () => tryPort(0)

/** Answers the port when nobody listens on it. */
function tryPort(port) {
  return new Promise(resolve => {
    const probe = createServer()
    probe.once('error', () => resolve(undefined))
    probe.listen(port, 'localhost', () => {
      const { port: taken } = probe.address()
      probe.close(() => resolve(taken))
    })
  })
}
