import { createServer } from 'node:net'

/** The first port from `first` on that nobody listens on. */
export async function freePort(first) {
  for (let port = first; ; port++) if (await isFree(port)) return port
}

function isFree(port) {
  return new Promise(resolve => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(port, 'localhost', () => probe.close(() => resolve(true)))
  })
}
