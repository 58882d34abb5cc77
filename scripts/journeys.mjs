import { spawnSync } from 'node:child_process'
import { findBrowser } from './browser.mjs'
import { freePort } from './free-port.mjs'

const CHROMIUM = findBrowser()
const PORT = String(await freePort(4310))

const run = (command, ...args) =>
  spawnSync(command, args, {
    stdio: 'inherit',
    env: { ...process.env, CHROMIUM, PORT },
    shell: process.platform === 'win32',
  }).status ?? 1

process.exit(
  run('node', 'scripts/build.mjs', 'simulator') || run('playwright', 'test', ...process.argv.slice(2)),
)
