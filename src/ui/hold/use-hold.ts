import { useEffect, useState } from 'react'
import { Gesture } from 'react-native-gesture-handler'
import {
  Easing,
  makeMutable,
  ReduceMotion,
  useDerivedValue,
  useSharedValue,
  withDelay,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useT } from '@/i18n/lookup'
import { facts, haptics } from '@/platform'
import { EASE_OUT, useRestingValue } from '../motion'
import { noteUse } from '../screen-reader-focus'
import { DIAL_HOLD_MS, quickTap, teachFill, wiggle } from './hold-motion'
import { oncePer } from './once-per'

/** Whether a finger is on a control that is held, of whatever door. */
export const isDown = makeMutable(false)

export interface HoldActions {
  /** This and `busy` turn finger and screen reader away: the action may not be asked for, or already runs. */
  disabled?: boolean
  busy?: boolean
  /** False for what closes, locks or stops: a screen reader gives no hint how to open then. */
  opens?: boolean
  /** The action: after a full hold, at most once in `DIAL_HOLD_MS`. */
  onComplete(): void
  /** Every touch-down, before anyone knows whether it becomes a hold. */
  onHoldStart?(): void
  /** A quick tap, which does nothing but show how to hold. */
  onTap?(): void
}

interface HoldOptions extends HoldActions {
  /** What a screen reader says; `actionLabel` is what it offers to do, where that differs. */
  label: string
  actionLabel?: string
  timings?: HoldTimings
}

/** In ms. What a hold asks of the finger is the same everywhere; how the control moves is its own. */
interface HoldTimings {
  /** Shrinks under the finger. */
  press: number
  /** Stays full for a moment after a hold, and runs back. */
  full: number
  done: number
  /** Runs back when the finger left too early. */
  back: number
}

/** A wet or gloved finger loses the glass for moments. Back within this, it goes on with a hold that is complete. */
const CONTACT_LOST_MS = 100

const ROW_TIMINGS: HoldTimings = { press: 120, full: 0, done: 260, back: 200 }
const RELEASE = { damping: 14, stiffness: 220, mass: 1 }

export type Hold = ReturnType<typeof useHold>

/**
 * The gesture behind everything that opens a door: the action leaves after half a second, with the finger still down.
 * `HoldArea` takes the finger; `fill` tells the control how much of the hold has passed.
 */
export function useHold({
  disabled = false,
  busy = false,
  opens = true,
  onComplete,
  onHoldStart,
  onTap,
  label,
  actionLabel = label,
  timings = ROW_TIMINGS,
}: HoldOptions) {
  const { t } = useT()
  const active = !disabled && !busy
  const progress = useRestingValue(0)
  const press = useRestingValue(0)
  const burst = useRestingValue(0)
  const teach = useRestingValue(0)
  const shake = useRestingValue(0)
  const completed = useSharedValue(false)
  const liftedAt = useSharedValue(0)
  const [mayFire] = useState(() => oncePer(DIAL_HOLD_MS))
  // A control that goes from under the finger isn't told of its end.
  useEffect(() => () => isDown.set(false), [])

  const touched = () => {
    haptics.impact('light')
    onHoldStart?.()
  }
  const fire = () => {
    if (!mayFire(Date.now())) return
    haptics.impact('light')
    onComplete()
  }
  const tapped = () => {
    haptics.notify('warning')
    onTap?.()
  }

  const hold = halfSecond()
    .enabled(active)
    .onBegin(() => {
      'worklet'
      if (completed.get() && Math.abs(Date.now() - liftedAt.get()) < CONTACT_LOST_MS) return
      completed.set(false)
      progress.set(
        withTiming(1, { duration: DIAL_HOLD_MS, easing: Easing.linear, reduceMotion: ReduceMotion.Never }),
      )
      press.set(withTiming(1, { duration: timings.press, easing: EASE_OUT }))
      scheduleOnRN(touched)
    })
    .onStart(() => {
      'worklet'
      if (completed.get()) return
      completed.set(true)
      burst.set(pop())
      progress.set(withDelay(timings.full, withTiming(0, { duration: timings.done })))
      press.set(withSpring(0, RELEASE))
      scheduleOnRN(fire)
    })
    .onFinalize(() => {
      'worklet'
      if (completed.get()) return
      progress.set(withTiming(0, { duration: timings.back, easing: EASE_OUT }))
      press.set(withSpring(0, RELEASE))
    })

  const tap = quickTap(active).onEnd((_, success) => {
    'worklet'
    if (!success) return
    shake.set(wiggle())
    teach.set(teachFill())
    scheduleOnRN(tapped)
  })

  /** Keeps the finger while the action runs: whoever holds a busy control again doesn't mean its tile. */
  const keep = halfSecond()
    .onBegin(() => {
      'worklet'
      isDown.set(true)
    })
    .onFinalize(() => {
      'worklet'
      isDown.set(false)
      liftedAt.set(Date.now())
    })

  const activate = (event: { target: unknown }) => {
    if (!active) return
    noteUse(event)
    burst.set(pop())
    fire()
  }

  return {
    gesture: Gesture.Simultaneous(hold, tap, keep),
    /** 0 to 1, also the short flash that shows a tapper where a hold would have gone. */
    fill: useDerivedValue(() => Math.max(progress.get(), teach.get())),
    /** 0 to 1 and back when a hold is complete. */
    burst,
    press,
    shake,
    /** What assistive technology learns of the control. */
    button: {
      accessible: true,
      role: 'button',
      'aria-label': label,
      'aria-disabled': disabled,
      'aria-busy': busy,
      accessibilityHint: opens ? t('lock.ariaHint') : undefined,
      accessibilityActions: [{ name: 'activate', label: actionLabel }],
      onAccessibilityAction: activate,
      // A browser knows no such action: there a screen reader clicks, and nothing has been down before.
      ...(facts.IS_WEB && {
        onClick(event: { target: unknown }) {
          if (!isDown.get() && Math.abs(Date.now() - liftedAt.get()) > DIAL_HOLD_MS) activate(event)
        },
      }),
    } as const,
  }
}

const halfSecond = () =>
  Gesture.LongPress().minDuration(DIAL_HOLD_MS).maxDistance(9999).shouldCancelWhenOutside(false)

function pop() {
  'worklet'
  return withSequence(withTiming(1, { duration: 160, easing: EASE_OUT }), withTiming(0, { duration: 320 }))
}
