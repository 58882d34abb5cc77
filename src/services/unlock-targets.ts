/** Hands the native unlock part what widgets, tags and notices may open. */
export function useUnlockTargetSync(): void {}
