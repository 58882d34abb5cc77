import { useEffect } from 'react'
import { create } from 'zustand'
import { facts, storage } from '@/platform'
import {
  type FrameStats,
  type GlassCapability,
  type GlassDeviceState,
  NORMAL_STATE,
  watchFrames,
} from './liquid-glass-native'

/** Level 3 is the app's own refracting glass; a phone has to be strong, cool and charged for it. */
export const LEVEL3_ENABLED = false

export const LEVEL3_RULES = {
  minSdk: 33,
  minPerfClass: 33,
  minRamMb: 5500,
  hotAt: 2,
  frames: 120,
  maxJankRatio: 0.1,
}

export type Level3Reason =
  | 'off'
  | 'not-linked'
  | 'sdk'
  | 'low-ram-device'
  | 'weak-device'
  | 'battery-saver'
  | 'hot'
  | 'broken'
  | 'frames'
  | 'ok'

interface Level3Facts {
  cap: GlassCapability | null
  state: GlassDeviceState
  /** The native view has said that it can't draw here. */
  broken: boolean
  frameFailed: boolean
}

export function decideLevel3({
  enabled,
  cap,
  state,
  broken,
  frameFailed,
}: Level3Facts & { enabled: boolean }): Level3Reason {
  const rules = LEVEL3_RULES
  if (!enabled) return 'off'
  if (!cap) return 'not-linked'
  if (cap.sdk < rules.minSdk) return 'sdk'
  if (cap.lowRam) return 'low-ram-device'
  if (cap.perfClass < rules.minPerfClass && cap.ramMb < rules.minRamMb) return 'weak-device'
  if (state.powerSave) return 'battery-saver'
  if (state.thermal >= rules.hotAt) return 'hot'
  if (broken) return 'broken'
  return frameFailed ? 'frames' : 'ok'
}

export const framesFailed = ({ frames, janky }: FrameStats) =>
  frames > 0 && janky / frames > LEVEL3_RULES.maxJankRatio

interface Level3State extends Level3Facts {
  frameChecked: boolean
  reason: Level3Reason
}

const useLevel3State = create<Level3State>(() => ({
  cap: null,
  state: NORMAL_STATE,
  broken: false,
  frameFailed: false,
  frameChecked: false,
  reason: decideLevel3({
    enabled: LEVEL3_ENABLED,
    cap: null,
    state: NORMAL_STATE,
    broken: false,
    frameFailed: false,
  }),
}))

function update(change: Partial<Level3State>) {
  useLevel3State.setState(before => {
    const after = { ...before, ...change }
    return { ...after, reason: decideLevel3({ enabled: LEVEL3_ENABLED, ...after }) }
  })
}

export const markLevel3Broken = () => update({ broken: true })

let stopWatch: (() => void) | null = null

function checkFrames() {
  if (stopWatch || useLevel3State.getState().frameChecked) return
  stopWatch = watchFrames(LEVEL3_RULES.frames, stats => {
    stopWatch?.()
    stopWatch = null
    const frameFailed = framesFailed(stats)
    update({ frameChecked: true, frameFailed })
    if (frameFailed) storage.setItem('glass.level3.frameFail', facts.versionName ?? 'unknown').catch(() => {})
  })
}

/** Whether the refracting glass may draw; the first surface that wants it also checks how fast it is. */
export function useLevel3(wanted: boolean): boolean {
  const ok = useLevel3State(level => level.reason === 'ok')
  useEffect(() => {
    if (wanted && ok) checkFrames()
  }, [wanted, ok])
  return ok
}
