const { stdout } = process
/** A file or a pipe gets a line for each step of so many per cent. */
const STEP = 20
/** What can't be counted comes before the first and after the last per cent, and may take as long as all between. */
const UNCOUNTED = { 0: ' (getting ready)', 99: ' (finishing)' }

/**
 * Says how far something is, on one line of a terminal. The answered function takes what is done and what there is to
 * do, which may grow meanwhile, and nothing at the end.
 */
export function progress(what) {
  let shown = -1
  const show = percent => {
    if (percent <= shown) return
    shown = percent
    const line = `${what}… ${percent} %${UNCOUNTED[percent] ?? ''}`
    stdout.write(stdout.isTTY ? `\r\x1b[K${line}` : `${line}\n`)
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
