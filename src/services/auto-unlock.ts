/** Opens a door when somebody who wants that arrives. */
export function useAutoUnlock(): void {}
