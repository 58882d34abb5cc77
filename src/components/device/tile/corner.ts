/** Floats in the upper corner where a line of the app's language ends. */
export const corner = (isRTL: boolean, top: number, side: number) =>
  ({ position: 'absolute', top, ...(isRTL ? { left: side } : { right: side }) }) as const
