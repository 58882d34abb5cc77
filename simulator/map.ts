/*
 * Answers the requests for maps under /map/: the files of the installed Leaflet package, and
 * street tiles drawn as SVG from nothing but their address, so no map server is needed.
 */
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import type { Hono } from 'hono'

const library = join(dirname(createRequire(import.meta.url).resolve('leaflet')), '/')

/** The map library as a phone would load it, and the streets of a town that is the same everywhere. */
export function serveMap(app: Hono<never>) {
  app.use('/map/*', async (c, next) => {
    await next()
    c.header('Access-Control-Allow-Origin', '*')
  })
  // Stands before the wider route, which would otherwise look for tiles among the library's files.
  app.get('/map/:z/:x/:y', c => c.body(tile(c.req.path), 200, { 'Content-Type': 'image/svg+xml' }))
  app.get('/map/*', serveStatic({ root: library, rewriteRequestPath: path => path.replace('/map/', '') }))
}

function tile(place: string) {
  // Drops the zoom and keeps x and y: /map/15/3/2 gives across 173 and down 137.
  const [x = 0, y = 0] = place.match(/\d+/g)?.slice(1).map(Number) ?? []
  const [across, down] = [40 + ((x * 37 + y * 11) % 170), 40 + ((x * 13 + y * 29) % 170)]
  return `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">
    <path fill="#eef1ec" d="M0 0h256v256H0z"/><path fill="#cfe3c8" d="M${across} ${down}h70v60h-70z"/>
    <path stroke="#fff" stroke-width="14" d="M0 ${down}H256M${across} 0V256"/></svg>`
}
