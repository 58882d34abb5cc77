/** Makes the compiler check that every target fulfils the whole of `@/platform`. Nothing runs here. */
type Platform = typeof import('@/platform')

export type Targets = [
  Fulfils<typeof import('./phone')>,
  Fulfils<typeof import('../src/platform/phone')>,
  Fulfils<typeof import('../src/platform/web')>,
]

type Fulfils<Target extends Platform> = Target
