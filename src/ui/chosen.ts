/** Tells that a button is the chosen one of several: phones know it as selected, browsers as pressed. */
export const chosen = (on: boolean | undefined) => ({ 'aria-selected': on, 'aria-pressed': on })
