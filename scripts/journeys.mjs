import { findBrowser } from './browser.mjs'
import { anyPort } from './free-port.mjs'
import { run } from './run.mjs'
import './tools.mjs'

const CHROMIUM = findBrowser()

// The ports are looked for last: while a build runs, somebody else may take them.
process.exit(
  run('node', ['scripts/build.mjs', 'simulator']) ||
    run('node', ['scripts/build.mjs', 'gallery']) ||
    run('playwright', ['test', ...process.argv.slice(2)], {
      env: {
        ...process.env,
        CHROMIUM,
        PORT: String(await anyPort()),
        GALLERY_PORT: String(await anyPort()),
      },
    }),
)
