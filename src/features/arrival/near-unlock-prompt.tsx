/** Asks somebody who arrives which door to open. */
export function NearUnlockPrompt() {
  return null
}
