/** Presses of one output, one after the other. */
export interface Burst {
  /** How long each press is held. */
  pulseMs: number
  repeat: number
  /** The pause between two presses. */
  gapMs: number
}

/** After any test an output rests at least this long. */
const PRESS_SETTLE_MS = 600
const ACTUATOR_RELEASE_MS = 100

export const burstDurationMs = ({ pulseMs, repeat, gapMs }: Burst) => pulseMs * repeat + gapMs * (repeat - 1)

/** How long an output stays busy once the hub has the command. */
export const busyMs = (burst: Burst) =>
  Math.max(PRESS_SETTLE_MS, burstDurationMs(burst) + ACTUATOR_RELEASE_MS)
