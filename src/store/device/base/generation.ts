/**
 * Who waits for the server notes the count and compares it with the answer in hand: once it has moved, the answer is
 * worth nothing.
 */
export const generation = {
  /** Moves with each full load, each change that the server agreed to and each sign-out. */
  load: 0,
  /** Moves with each change that the server agreed to, each return of the connection and each sign-out. */
  news: 0,
  /**
   * Moves with each full load, each answer to a poll of the doors, each change of an alarm and each sign-out. A poll that
   * still waits for its answer keeps off no load: who comes by a link waits for the load alone, and would press the button
   * of a gate that stands open.
   */
  doors: 0,
}
