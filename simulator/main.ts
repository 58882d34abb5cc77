/**
 * The process behind the simulated phones in browsers. It holds many worlds, each made when it is first named:
 *
 *   /w/NAME/          the page beside the phone: SMS, hubs, doors, switches
 *   /w/NAME/api/v2/…  the world's server
 *   /w/NAME/phone     the socket over which a phone is in the world
 *   /w/NAME/hands/…   what a journey does in it (hands.ts)
 *   /                 the app, when `--app` names a folder with its build
 *
 *   npx node simulator/main.ts --port 4300 --app build/simulator
 *   npx node simulator/main.ts --port 4300 --app http://localhost:8081
 *
 * Without `--port` it takes a free one. `npx` brings the project's own Node: an older one can't read these files.
 */
import type { IncomingMessage } from 'node:http'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { type HttpBindings, serve } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { Hono } from 'hono'
import { WebSocketServer } from 'ws'
import { hands } from './hands.ts'
import { createHome, type Home } from './home.ts'
import { serveMap } from './map.ts'
import { ConnectionLost } from './server/index.ts'
import { serveSocket } from './socket-link.ts'

const { values: options } = parseArgs({
  options: { port: { type: 'string', default: '0' }, app: { type: 'string' } },
})
const appAddress = options.app?.startsWith('http') ? options.app.replace(/\/$/, '') : undefined

const homes = new Map<string, Home>()
function homeOf(name: string): Home {
  const home = homes.get(name) ?? createHome()
  homes.set(name, home)
  return home
}

/** What falls due by itself also happens while no phone asks. */
setInterval(() => {
  for (const { server } of homes.values()) server.catchUp()
}, 1000)

const app = new Hono<{ Bindings: HttpBindings }>()

app.all('/w/:world/api/v2/*', async c => {
  try {
    return await homeOf(c.req.param('world')).server.fetch(c.req.raw)
  } catch (error) {
    if (!(error instanceof ConnectionLost)) throw error
    c.env.incoming.socket.destroy()
    return RESPONSE_ALREADY_SENT
  }
})

app.post('/w/:world/hands/:hand', async c => {
  const name = c.req.param('hand')
  if (!Object.hasOwn(hands, name)) return c.text(`No hand "${name}"`, 404)
  const hand = hands[name as keyof typeof hands] as (home: Home, ...args: unknown[]) => unknown
  return c.json(hand(homeOf(c.req.param('world')), ...(await c.req.json<unknown[]>())) ?? null)
})

serveMap(app as never)

app.get('/w/:world', c => c.redirect(`${c.req.path}/`))
app.get('/w/:world/app', c =>
  c.redirect(`${appAddress ?? ''}/?world=${c.req.param('world')}&phone=${c.req.query('phone') ?? 1}`),
)
app.get(
  '/w/:world/*',
  serveStatic({
    root: fileURLToPath(new URL('page', import.meta.url)),
    rewriteRequestPath: path => path.replace(/^\/w\/[^/]+/, ''),
  }),
)

if (options.app && !appAddress) {
  app.get('*', serveStatic({ root: options.app }))
  // Every route of the app is the same page; what has a file ending is a file that isn't there.
  app.get('*', (c, next) =>
    /\.\w+$/.test(c.req.path) ? next() : serveStatic({ root: options.app, path: 'index.html' })(c, next),
  )
} else app.get('/', c => c.redirect(`/w/home/${new URL(c.req.url).search}`))

const server = serve({ fetch: app.fetch, port: Number(options.port), hostname: 'localhost' }, ({ port }) =>
  console.log(`Simulated world: http://localhost:${port}/w/home/`),
)

const sockets = new WebSocketServer({ noServer: true })
server.on('upgrade', (request: IncomingMessage, socket, head) => {
  const [, world] = request.url?.match(/^\/w\/([^/]+)\/phone$/) ?? []
  if (!world) return socket.destroy()
  sockets.handleUpgrade(request, socket, head, phone =>
    serveSocket(phone, homeOf(decodeURIComponent(world)).world),
  )
})
