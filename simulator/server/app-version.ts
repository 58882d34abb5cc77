import type { Home } from '../home.ts'
import type { Row } from '../thing.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

export const records = () => ({
  /** Which versions of the app there are, and which are too old. */
  policy: {
    min: { version: '1.0.0', build: '35' },
    latest: { version: '1.0.0', build: '100' },
    android_url: '',
    ios_url: '',
    notes: '',
  },
})

export function open(app: App, server: Server) {
  app.get('/app/version', c => c.json(server.records.policy))
}

export const hands = {
  setPolicy: ({ server }: Home, change: Partial<ReturnType<typeof records>['policy']>) => {
    Object.assign(server.records.policy, change)
  },
}

export function rows(server: Server): Row[] {
  const { policy } = server.records
  const { version, build } = policy.latest
  function publish() {
    const [major, minor] = version.split('.').map(Number)
    const next = `${major}.${minor! + 1}.0`
    policy.latest = { version: next, build: String(Number(build) + 100) }
    policy.notes = `What is new in ${next}`
  }
  return [{ name: 'App store', says: version, controls: [{ label: 'Publish a new version', use: publish }] }]
}
