/** The first tab, and the way back to it. */
export const HOME = '/(app)/(tabs)'
