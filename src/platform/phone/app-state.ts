import { requireOptionalNativeModule } from 'expo'
import * as SecureStore from 'expo-secure-store'
import { AppState } from 'react-native'
import type { AppStateName, AppStates } from '../contract'

const named = (state: string | null | undefined): AppStateName =>
  state === 'background' || state === 'inactive' ? state : 'active'

/** Where the app leaves its state for the run after a reload. */
const MARK = 'app-state.at-reload'

const updates = requireOptionalNativeModule<{ initialContext?: { restartCount?: number } }>('ExpoUpdates')
export const hasReloaded = Boolean(updates?.initialContext?.restartCount)

function wasAway() {
  try {
    return SecureStore.getItem(MARK) === 'background'
  } catch {
    // No door may open by itself while nobody looks, and most updates start then.
    return true
  }
}

/**
 * An app that reloads in the background is told twice that it is on the screen, as its state and then as a change, and
 * nothing when it really comes back. So it counts as away until its window gets the focus.
 */
let isAway = hasReloaded && wasAway()
const returnListeners = new Set<() => void>()

function comeBack() {
  if (!isAway) return
  isAway = false
  for (const tell of returnListeners) tell()
}

if (isAway) AppState.addEventListener('focus', comeBack)

let questions = 0

/** For each question of the phone that lies above the app. */
export function asking<T>(answer: Promise<T>): Promise<T> {
  questions++
  return answer.finally(() => {
    questions--
  })
}

export const appState: AppStates = {
  current: () => (isAway ? 'background' : named(AppState.currentState)),
  subscribe(listener) {
    let isOver = false
    const tellReturn = () => listener('active')
    if (isAway) returnListeners.add(tellReturn)
    // React Native also tells a listener that one before it has just removed.
    const subscription = AppState.addEventListener('change', state => {
      if (!isOver && !isAway) listener(named(state))
    })
    return () => {
      isOver = true
      returnListeners.delete(tellReturn)
      subscription.remove()
    }
  },
  isAsking: () => questions > 0,
  // The focus comes to nobody while the app still reloads.
  noteTouch: comeBack,
}

/** To be called right before the app reloads. */
export function noteReload() {
  SecureStore.setItem(MARK, appState.current())
  // React Native calls each app left that reloads. Only the focus tells who comes or goes meanwhile.
  const note = (state: AppStateName) => void SecureStore.setItemAsync(MARK, state).catch(() => {})
  AppState.addEventListener('blur', () => note('background'))
  AppState.addEventListener('focus', () => note('active'))
}
