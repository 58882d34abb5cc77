/** Runs one thing after the other, as a phone's radio does. The first of a row starts at once. */
export function createLine() {
  let last: Promise<void> | undefined

  return <T>(run: () => Promise<T>): Promise<T> => {
    const turn = last ? last.then(run) : run()
    const end = () => {
      if (last === ended) last = undefined
    }
    const ended: Promise<void> = turn.then(end, end)
    last = ended
    return turn
  }
}

export type Line = ReturnType<typeof createLine>
