import type { Theme } from './theme'

/** Border of a field at rest: strong enough to be seen on glass. */
export const fieldRestingBorder = ({ dark, c }: Theme) => (dark ? c.textFaint : c.textDim)
