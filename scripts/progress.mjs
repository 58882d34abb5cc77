const { stdout } = process
/** A file or a pipe gets a line for each step of so many per cent. */
const STEP = 20

/**
 * Says how far something is, on one line of a terminal. The answered function takes what is done and what there is to
 * do, which may grow meanwhile, and nothing at the end.
 */
export function progress(what) {
  let shown = -1
  const show = percent => {
    if (percent <= shown) return
    shown = percent
    stdout.write(stdout.isTTY ? `\r${what}… ${percent} %` : `${what}… ${percent} %\n`)
  }
  show(0)
  return (done, total) => {
    if (done === undefined) {
      show(100)
      if (stdout.isTTY) stdout.write('\n')
    } else if (total > 0) {
      const percent = Math.min(99, Math.floor((100 * done) / total))
      show(stdout.isTTY ? percent : percent - (percent % STEP))
    }
  }
}
