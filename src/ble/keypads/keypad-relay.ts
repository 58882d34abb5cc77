// Keypads hang on their hubs, and a phone passes on what they need. The relay fills this in: nothing is passed on yet.

/** Forgets how far each hub's keypads have been read, for a sign-out. */
export function resetKeypadLock(): void {}
