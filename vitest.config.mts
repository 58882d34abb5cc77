import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  resolve: {
    alias: [
      { find: /^@\/platform$/, replacement: at('./simulator/phone/index.ts') },
      { find: /^@\//, replacement: at('./src/') },
      { find: /^react-native$/, replacement: 'react-native-web' },
    ],
  },
  define: { __DEV__: 'false' },
  test: {
    // A worker for each file would cost far more than the tests.
    pool: 'threads',
    isolate: false,
    setupFiles: at('./simulator/phone/new-phone.ts'),
    reporters: ['default', ['json', { outputFile: 'build/reports/unit.json' }]],
    // The first test of a file also loads the app, which takes a while on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    include: ['src/**/*.test.{ts,tsx}', 'simulator/**/*.test.ts', 'plugins/**/*.test.ts'],
  },
})
