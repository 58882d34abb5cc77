import { spawnSync } from 'node:child_process'
import { installWhatIsMissing } from './install.mjs'

installWhatIsMissing()

for (const script of ['check', 'test:unit', 'test:journeys']) {
  const { status } = spawnSync('npm', ['run', '--silent', script], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}
