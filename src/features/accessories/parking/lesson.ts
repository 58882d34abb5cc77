import { useEffect, useState } from 'react'
import { clamp } from '@/lib/clamp'
import { appState } from '@/platform'

export const LESSON_STEPS = ['learn', 'light', 'connect', 'flash', 'done'] as const
type LessonStep = (typeof LESSON_STEPS)[number]

export interface LessonFrame {
  step: LessonStep
  /** How long it shows, in ms. 0 holds until the person goes on: each step ends with such a frame. */
  duration: number
  /** The receiver's light is on. */
  light: boolean
  learnPressed?: boolean
  connectPressed?: boolean
}

const flash = (light: boolean): LessonFrame => ({ step: 'flash', duration: 750, light })

export const PAIRING_LESSON: LessonFrame[] = [
  { step: 'learn', duration: 1800, light: false },
  { step: 'learn', duration: 600, light: true, learnPressed: true },
  { step: 'learn', duration: 0, light: true },
  { step: 'light', duration: 0, light: true },
  { step: 'connect', duration: 2000, light: true },
  { step: 'connect', duration: 600, light: true, connectPressed: true },
  { step: 'connect', duration: 0, light: true },
  ...[false, true, false, true, false, true].map(flash),
  { step: 'flash', duration: 0, light: false },
  { step: 'done', duration: 0, light: false },
]

const firstFrame = (step: LessonStep | undefined) => PAIRING_LESSON.findIndex(frame => frame.step === step)
const isInFront = () => appState.current() === 'active'

/** Plays the lesson step by step. With reduced motion nothing moves by itself. */
export function usePairingAnimation(reducedMotion: boolean) {
  const [index, setIndex] = useState(0)
  const [isRunning, setRunning] = useState(isInFront)
  const frame = PAIRING_LESSON[index]!
  const stepIndex = LESSON_STEPS.indexOf(frame.step)
  const playing = isRunning && !reducedMotion && frame.duration > 0

  useEffect(() => {
    if (!playing) return
    const timer = setTimeout(() => setIndex(index + 1), frame.duration)
    return () => clearTimeout(timer)
  }, [playing, index, frame.duration])
  useEffect(() => appState.subscribe(state => state !== 'active' && setRunning(false)), [])

  function goTo(step: number) {
    setIndex(firstFrame(LESSON_STEPS[clamp(step, 0, LESSON_STEPS.length - 1)]))
    setRunning(!reducedMotion && isInFront())
  }
  const replay = () => goTo(stepIndex)
  return {
    frame,
    stepIndex,
    playing,
    /** The step has something to play. */
    hasAnimation: PAIRING_LESSON[firstFrame(frame.step)]!.duration > 0,
    next: () => goTo(stepIndex + 1),
    previous: () => goTo(stepIndex - 1),
    /** Plays, pauses, or plays the step again. */
    toggle: () => (frame.duration > 0 ? setRunning(!isRunning && isInFront()) : replay()),
  }
}
