/** Runs tasks one after the other, whether or not the one before has failed. The first of a row starts at once. */
export function createSerializer() {
  let last: Promise<unknown> | undefined

  return function next<T>(run: () => Promise<T>): Promise<T> {
    const turn = last ? last.then(run) : run()
    const ended = turn
      .catch(() => {})
      .then(() => {
        if (last === ended) last = undefined
      })
    last = ended
    return turn
  }
}
