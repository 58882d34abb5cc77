import { spawnSync } from 'node:child_process'
import { rmSync } from 'node:fs'

/** Builds one target into `build/<target>`; shows what the build says only when it fails. */
const platforms = { phone: 'android', simulator: 'web', web: 'web' }

const [target, ...options] = process.argv.slice(2)
if (!(target in platforms)) {
  console.error(`Usage: npm run build -- ${Object.keys(platforms).join(' | ')}`)
  process.exit(1)
}

console.log(`Building the ${target} target…`)
const folder = `build/${target}`
rmSync(folder, { recursive: true, force: true })
const { status, stdout, stderr } = spawnSync(
  'expo',
  ['export', '--platform', platforms[target], '--output-dir', folder, ...options],
  {
    encoding: 'utf8',
    env: { ...process.env, APP_TARGET: target, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
    shell: process.platform === 'win32',
  },
)
if (status !== 0) console.error(stdout, stderr)
process.exit(status ?? 1)
