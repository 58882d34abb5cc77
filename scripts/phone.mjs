import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { run } from './run.mjs'
import './tools.mjs'

/** Runs what people install in Node; builds it first, unless nothing of it has changed since. */

const SOURCES = ['src', 'assets', 'app.config.ts', 'metro.config.js', 'package-lock.json']

/** A folder changes when something in it is added or taken away. */
function changedAt(path) {
  const stats = statSync(path)
  const inside = stats.isDirectory() ? readdirSync(path).map(name => changedAt(join(path, name))) : []
  return Math.max(stats.mtimeMs, ...inside)
}

function isBuilt() {
  try {
    return statSync('build/phone-test/metadata.json').mtimeMs > Math.max(...SOURCES.map(changedAt))
  } catch {
    return false
  }
}

process.exit(
  (isBuilt() ? 0 : run('node', ['scripts/build.mjs', 'phone-test'])) ||
    run('vitest', ['run', '--config', 'tests/android/vitest.config.mts', ...process.argv.slice(2)]),
)
