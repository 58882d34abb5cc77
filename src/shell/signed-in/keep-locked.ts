import { authenticateAppLock, useAppUnlocked } from '@/core/session/app-lock'
import { currentSession } from '@/core/session/auth-store'
import { tr } from '@/i18n/lookup'
import { stopwatch } from '@/lib/deadline'
import { appState, type Unsubscribe } from '@/platform'
import { useSettings } from '@/settings/settings-store'

/** The return from the phone's own question arrives within this time of its answer. */
const ANSWER_MS = 1000
/** By then the question covers the app. Whoever can still press "Unlock" sees none: Android has lost it for good. */
const SHOWN_MS = 2000
/**
 * A page may ask for a permission each time that it shows, and Android calls that leaving the app: where it locks right
 * away, nobody would get past the lock. So whoever returns from such a question is let in, but no later than this after
 * the phone has known them.
 */
const KNOWN_MS = 15_000

/** How long the question has been there, while it is. */
let sinceAsked: (() => number) | undefined
let sinceAnswer = () => Number.POSITIVE_INFINITY

/** Asks who holds the phone, unless the question is already there. */
export async function unlockApp(): Promise<void> {
  if (sinceAsked && sinceAsked() < SHOWN_MS) return
  const thisQuestion = stopwatch()
  sinceAsked = thisQuestion
  const session = currentSession()
  const passed = await authenticateAppLock(tr('lock.prompt'))
  if (sinceAsked !== thisQuestion) return
  sinceAsked = undefined
  sinceAnswer = stopwatch()
  // A sign-in on a phone without a screen lock switches the lock off meanwhile.
  if (useSettings.getState().appLock && session === currentSession())
    useAppUnlocked.getState().setUnlocked(passed)
}

/** Locks the app now and after every absence that is too long. Answers how to stop that. */
export function keepLocked(): Unsubscribe {
  const { setUnlocked } = useAppUnlocked.getState()
  let sinceLeft: (() => number) | undefined
  let isQuestion = false
  // Somebody who has left while the app started is asked at their return: until then Android shows no question.
  const ask = () => {
    if (!sinceAsked && appState.current() === 'active') void unlockApp()
  }

  setUnlocked(false)
  ask()
  return appState.subscribe(state => {
    // A phone asks for its PIN on a page of its own: people haven't left before they answer, nor do they return right
    // after it. They would be asked for ever.
    if (state === 'background') {
      sinceLeft = sinceAsked ? () => sinceAnswer() : stopwatch()
      isQuestion = sinceAsked !== undefined || appState.isAsking()
    }
    if (state !== 'active') return
    const isStillKnown = isQuestion && sinceAnswer() < KNOWN_MS
    if (sinceLeft && sinceLeft() >= useSettings.getState().appLockGraceMs && !isStillKnown) setUnlocked(false)
    sinceLeft = undefined
    if (!useAppUnlocked.getState().unlocked && sinceAnswer() > ANSWER_MS) ask()
  })
}
