import base from '../../vitest.config.mts'

export default {
  ...base,
  test: {
    include: ['scripts/bench/*.bench.ts'],
    reporters: ['dot'],
    disableConsoleIntercept: true,
    // One at a time: they measure.
    fileParallelism: false,
  },
}
