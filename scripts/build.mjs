import { spawnSync } from 'node:child_process'
import { rmSync } from 'node:fs'
import './tools.mjs'

/** Builds one target into `build/<target>`; shows what the build says only when it fails. */
const targets = {
  /** A map beside the bundle keeps the places of the code out of it: a sixth of its weight. */
  phone: { platform: 'android', options: ['--source-maps'] },
  /** The same as text that Node can run and people can read. */
  'phone-test': {
    platform: 'android',
    options: ['--source-maps', '--no-bytecode', '--no-minify'],
    env: { APP_TARGET: 'phone' },
  },
  simulator: { platform: 'web' },
  web: { platform: 'web' },
  /** The design kit's pieces in all their states, on the simulated phone. */
  gallery: { platform: 'web', env: { APP_TARGET: 'simulator', APP_ROUTES: 'tests/gallery' } },
}

const [target, ...more] = process.argv.slice(2)
if (!Object.hasOwn(targets, target)) {
  console.error(`Usage: npm run build -- ${Object.keys(targets).join(' | ')}`)
  process.exit(1)
}

const { platform, options = [], env } = targets[target]
console.log(`Building the ${target} target…`)
const folder = `build/${target}`
rmSync(folder, { recursive: true, force: true })
const { status, stdout, stderr, error } = spawnSync(
  'expo',
  ['export', '--platform', platform, '--output-dir', folder, ...options, ...more],
  {
    encoding: 'utf8',
    env: { ...process.env, APP_TARGET: target, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', ...env },
    shell: process.platform === 'win32',
  },
)
if (status !== 0) console.error(error?.message ?? stdout, stderr ?? '')
process.exit(status ?? 1)
