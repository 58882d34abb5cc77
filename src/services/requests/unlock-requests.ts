import { useAppUnlocked } from '@/core/session/app-lock'
import { currentSession } from '@/core/session/auth-store'
import { stopwatch } from '@/lib/deadline'
import { arrivalDoors } from '@/model/doors/arrival-doors'
import { defaultHub } from '@/model/doors/default-hub'
import { appState } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { sinceLastCommand } from '@/store/device/roads/last-commands'
import { useStore } from '@/store/device-store'
import { onlyOpens } from '@/store/door-now'
import { UNLOCK_HOLD_MS, waitingLink } from './unlock-links'

/** The button on the notice of a near door. */
export const NEAR_ACTION = 'unlock'

interface HeldUnlock {
  /** Null for the default hub. */
  moduleId: string | null
  /** Whoever signs in later has asked for nothing. */
  session: number
  age(): number
  /** Another hub was asked for meanwhile: nobody can tell which one is still wanted. */
  conflicted: boolean
}

let held: HeldUnlock | undefined
/** Requests whose commands are on their way. */
let running = 0

/** Whether somebody still waits for a door that was asked for from outside. */
export const hasOpenRequest = () => (held !== undefined && !isOver(held)) || running > 0

/**
 * Opens a hub for somebody who has not held a control: a link, a notice. While the app is locked or learns which hubs
 * there are, one request waits. `age` tells how old it is already.
 */
export function handleUnlock(moduleId: string | null = null, age = stopwatch()): void {
  if (isOpen()) performUnlock(moduleId, age)
  else if (!held || isOver(held)) held = { moduleId, session: currentSession(), age, conflicted: false }
  else if (held.moduleId !== moduleId) held.conflicted = true
}

/**
 * The page that a link has opened asks for its hub. A link opens one hub once, however often its page shows. Answers
 * false when nobody waits for that any more.
 */
export function handleLink(number: string, moduleId: string): boolean {
  const link = waitingLink(number)
  if (!link) return false
  link.isAnswered = true
  handleUnlock(moduleId, link.age)
  return true
}

/** Only in the foreground: a link arrives before the app has returned there and may be locked. */
const isOpen = () =>
  appState.current() === 'active' &&
  useAppUnlocked.getState().unlocked &&
  !useStore.getState().accessRefreshing

const isOver = ({ session, age }: HeldUnlock) => session !== currentSession() || age() > UNLOCK_HOLD_MS

function release() {
  if (!held) return
  const { moduleId, age, conflicted } = held
  const isVain = conflicted || isOver(held)
  if (!isVain && !isOpen()) return
  held = undefined
  if (!isVain) performUnlock(moduleId, age)
}

useAppUnlocked.subscribe((now, before) => {
  if (now.unlocked && !before.unlocked) release()
})
useStore.subscribe((now, before) => {
  if (before.accessRefreshing && !now.accessRefreshing) release()
})
appState.subscribe(state => {
  // Others who hear of the return may lock the app first.
  if (state === 'active') queueMicrotask(release)
})

function performUnlock(moduleId: string | null, age: () => number) {
  const { modules, endpointAction, toggleLock } = useStore.getState()
  const module =
    moduleId === null
      ? defaultHub(modules, useSettings.getState().primaryLockId)
      : modules.find(({ id }) => id === moduleId)
  // Cars and air conditioners are never opened unseen.
  const { main, gate } = module ? arrivalDoors(module) : {}
  const door = main ?? gate
  if (!module || !door) return
  // Whoever has held the door open meanwhile no longer waits for it: a second press would close a gate on their car.
  if (sinceLastCommand(module, door === gate, Date.now()) < age()) return
  const opening = onlyOpens(module, door)
  if (!opening.authorize()) return
  running++
  const command = main ? toggleLock(module.id) : endpointAction(module.id, door, 'open', opening)
  command.finally(() => running--)
}
