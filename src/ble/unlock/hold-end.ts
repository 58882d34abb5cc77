import { deadlineIn } from '@/lib/deadline'
import { appState } from '@/platform'
import type { AppStateName } from '@/platform/contract'
import { PRE_WRITE_TIMEOUT_MS } from '@/protocol/actuator-guard'

/** Later than this whoever held may have left the door. */
export const PRESENCE_MS = 15_000

const never = () => false
/** Over once the phone has been put away for so long. */
let stay = { isOver: never }

/** Whoever holds or comes back after the end of one begins another. */
function currentStay() {
  if (stay.isOver()) stay = { isOver: never }
  return stay
}

function follow(state: AppStateName) {
  // Whoever answers a question of the phone stands at the door.
  const isPutAway = state === 'background' && !appState.isAsking()
  currentStay().isOver = isPutAway ? deadlineIn(PRESENCE_MS) : never
}
// The first hold loads this file, maybe after the phone has been put away.
follow(appState.current())
appState.subscribe(follow)

/**
 * A hold is good for a minute, but only for 15 s with the phone put away, whatever road it takes. Answers whether that is
 * over, for whoever is about to send its command: in the background Android stops the app's timers, but not its scans,
 * links and requests.
 */
export function holdEnd(): () => boolean {
  const isLate = deadlineIn(PRE_WRITE_TIMEOUT_MS)
  const mine = currentStay()
  return () => isLate() || mine.isOver()
}
