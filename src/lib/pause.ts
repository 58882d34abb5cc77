/** It lasts longer where the phone sleeps meanwhile: what must not happen late asks the clocks afterwards (`deadlineIn`). */
export const pause = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))
