import { spawnSync } from 'node:child_process'
import { findBrowser } from './browser.mjs'

const CHROMIUM = findBrowser()

const run = (command, ...args) =>
  spawnSync(command, args, {
    stdio: 'inherit',
    env: { ...process.env, CHROMIUM },
    shell: process.platform === 'win32',
  }).status ?? 1

process.exit(
  run('node', 'scripts/build.mjs', 'simulator') || run('playwright', 'test', ...process.argv.slice(2)),
)
