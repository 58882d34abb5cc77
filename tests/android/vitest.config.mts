/** Runs the bundle that people install; `npm run test:phone` builds it first. */
export default {
  test: {
    include: ['tests/android/*.test.ts'],
    reporters: ['default', ['json', { outputFile: 'build/reports/phone.json' }]],
    pool: 'threads',
    // To load the bundle anew for each file would take longer than its tests.
    isolate: false,
    testTimeout: 120_000,
    env: { SERVER_ORIGIN: 'https://api.example.com', PUSH_PROJECT_ID: 'project' },
  },
}
