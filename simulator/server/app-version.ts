import type { Home } from '../home.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

export const records = () => ({
  /** Which versions of the app there are, and which are too old. */
  policy: {
    min: { version: '1.0.0', build: '35' },
    latest: { version: '1.0.0', build: '35' },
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
