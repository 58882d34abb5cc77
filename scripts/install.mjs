import { statSync } from 'node:fs'
import { run } from './run.mjs'

const changedAt = path => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0

/** Installs the dependencies when there are none, or older ones than the lock file names. */
export function installWhatIsMissing() {
  // npm writes this file at the end of an install.
  if (changedAt('node_modules/.package-lock.json') >= changedAt('package-lock.json')) return
  console.log('Installing dependencies…')
  // Below Node 22 npm warns of every package; the project brings the Node that they ask for.
  const status = run('npm', ['ci', '--loglevel=error', '--no-audit', '--no-fund'])
  if (status !== 0) process.exit(status)
}
