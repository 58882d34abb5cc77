import { spawnSync } from 'node:child_process'
import { findBrowser } from './browser.mjs'
import { freePort } from './free-port.mjs'

const env = {
  ...process.env,
  CHROMIUM: findBrowser(),
  PORT: String(await freePort(4310)),
  GALLERY_PORT: String(await freePort(4510)),
}

const run = (command, ...args) =>
  spawnSync(command, args, { stdio: 'inherit', env, shell: process.platform === 'win32' }).status ?? 1

process.exit(
  run('node', 'scripts/build.mjs', 'simulator') ||
    run('node', 'scripts/build.mjs', 'gallery') ||
    run('playwright', 'test', ...process.argv.slice(2)),
)
