/**
 * Whoever waits for the server notes the count and compares it with the answer in hand: once it has moved, the answer is
 * worth nothing.
 */
export const generation = {
  /** Moves with each full load, each change that the server agreed to and each sign-out. */
  load: 0,
  /** Moves with each change that the server agreed to, each return of the connection and each sign-out. */
  news: 0,
  /**
   * Moves with each full load, each answer to a poll of the doors, each change of an alarm or a sensor and each
   * sign-out. Not when a poll begins: the load beside it would then tell nothing of the doors, and a link that has
   * waited for that load would press the one button of a gate that stands open.
   */
  doors: 0,
}
