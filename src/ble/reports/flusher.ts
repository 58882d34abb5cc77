import { crashReporter } from '@/platform'

export interface FlushOptions {
  /** Also sends what has only just failed, for example because the connection is back. */
  ignoreBackoff?: boolean
}

/**
 * Runs one pass at a time. Whoever asks during a pass gets one more after it, for what came too late for this one; all
 * wait for the last.
 */
export function flusher(pass: (options: FlushOptions) => Promise<void>) {
  let running: Promise<void> | undefined
  let asked: FlushOptions | undefined

  async function run() {
    while (asked) {
      const options = asked
      asked = undefined
      await pass(options).catch(crashReporter.capture)
    }
    running = undefined
  }

  return function flush({ ignoreBackoff = false }: FlushOptions = {}): Promise<void> {
    asked = { ignoreBackoff: ignoreBackoff || asked?.ignoreBackoff }
    running ??= run()
    return running
  }
}
