/**
 * The true time, by which hubs and the server go. A phone's own clock can be wrong: in Node that is `Date`, so a test
 * says how far the world is ahead of it, until it makes the next world:
 *
 *   worldClock.aheadMs = 600_000 // the phone is ten minutes late
 */
export const worldClock = { aheadMs: 0 }

export const worldTime = () => Date.now() + worldClock.aheadMs
export const worldTimeIso = () => new Date(worldTime()).toISOString()
