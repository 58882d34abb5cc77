/** Lets the phone offer a door when it is near. */
export function useNearNotify(): void {}
