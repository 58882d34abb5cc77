import { installWhatIsMissing } from './install.mjs'
import { run } from './run.mjs'

await installWhatIsMissing()

for (const script of ['check', 'test:unit', 'test:journeys']) {
  const status = run('npm', ['run', '--silent', script])
  if (status !== 0) process.exit(status)
}
