/** Makes the compiler check that every target fulfils the whole of `@/platform`. Nothing runs here. */
type Platform = typeof import('@/platform')

export type Targets = [Fulfils<typeof import('./phone')>]

type Fulfils<Target extends Platform> = Target
