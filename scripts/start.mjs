import { spawn } from 'node:child_process'
import { freePort } from './free-port.mjs'
import { installWhatIsMissing } from './install.mjs'
import { progress } from './progress.mjs'
import { end } from './run.mjs'
import './tools.mjs'

/** Of the app and its libraries. At first the build knows only a few of them. */
const USUAL_FILES = 2300

/** Starts the simulated world and the app's development server, and opens the page that shows both. */
const hasWaited = await installWhatIsMissing()

// Two that begin at once would find the same ports free.
const port = await freePort(hasWaited ? 4310 : 4300)
const appPort = await freePort(hasWaited ? 8091 : 8081)
const origin = `http://localhost:${port}`
const appOrigin = `http://localhost:${appPort}`

start('expo', ['start', '--port', String(appPort)], {
  APP_TARGET: 'simulator',
  EXPO_PUBLIC_WORLD_ORIGIN: origin,
  EXPO_OFFLINE: '1',
  EXPO_NO_TELEMETRY: '1',
})
start('node', ['simulator/main.ts', '--port', String(port), '--app', appOrigin])

await firstBundle(progress('Building the app'))
console.log(`\nThe app is at ${origin}\n`)
if (process.stdout.isTTY && !process.env.CI) openBrowser(origin)

/** A child of this process: what it complains of is shown, and when one ends all end. */
function start(command, args, env) {
  const child = spawn(command, args, {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: process.platform === 'win32',
  })
  child.on('exit', code => process.exit(code ?? 0))
  for (const signal of ['exit', 'SIGINT', 'SIGTERM']) process.on(signal, () => end(child))
}

/** The page that the app's server answers with names the bundle; asking for it builds it, and tells how far it is. */
async function firstBundle(report) {
  for (;;) {
    try {
      const page = await (await fetch(appOrigin, { headers: { accept: 'text/html' } })).text()
      const [, bundle] = page.match(/<script src="([^"]+)"/) ?? []
      if (bundle) {
        const address = new URL(bundle.replaceAll('&amp;', '&'), appOrigin)
        const { body } = await fetch(address, { headers: { accept: 'multipart/mixed' } })
        for await (const part of body.pipeThrough(new TextDecoderStream())) {
          const [, done, total] = part.match(/^\{"done":(\d+),"total":(\d+)/m) ?? []
          if (total) report(Number(done), Math.max(Number(total), USUAL_FILES))
        }
        return report()
      }
    } catch {
      // It isn't listening yet.
    }
    await new Promise(resolve => setTimeout(resolve, 200))
  }
}

function openBrowser(url) {
  const openers = { darwin: ['open'], win32: ['cmd', '/c', 'start'] }
  const [command, ...args] = openers[process.platform] ?? ['xdg-open']
  spawn(command, [...args, url], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref()
}
