import type { ComponentType } from 'react'
import { requireNativeComponent, type ViewProps } from 'react-native'
import { nativeModule } from '@/platform'

/** What the phone is able to draw. */
export interface GlassCapability {
  sdk: number
  lowRam: boolean
  perfClass: number
  ramMb: number
}

export interface GlassDeviceState {
  powerSave: boolean
  /** 0 is normal, more is hotter. */
  thermal: number
}

export interface FrameStats {
  frames: number
  janky: number
}

export interface LiquidGlassViewProps extends ViewProps {
  blurTargetId?: number
  cornerRadius: number
  blurRadius: number
  bend: number
  rim: number
  lightX: number
  lightY: number
  topOnly: boolean
  onUnavailable(): void
}

interface LiquidGlassModule {
  getCapability(): GlassCapability
  getState(): GlassDeviceState
  addListener(event: string, listener: (payload: never) => void): { remove(): void }
  startFrameWatch(frames: number): void
  stopFrameWatch(): void
}

const module = nativeModule('LiquidGlass') as unknown as LiquidGlassModule | null

/** The module may be of another build than this bundle: whatever it lacks counts as absent. */
function ask<T>(question: (glass: LiquidGlassModule) => T, otherwise: T): T {
  try {
    return (module && question(module)) ?? otherwise
  } catch {
    return otherwise
  }
}

const nothing = () => {}

export const NORMAL_STATE: GlassDeviceState = { powerSave: false, thermal: 0 }

export const getCapability = () => ask<GlassCapability | null>(glass => glass.getCapability(), null)

export const getState = () => ask(glass => glass.getState(), NORMAL_STATE)

export const onStateChange = (listener: (state: GlassDeviceState) => void): (() => void) =>
  ask(glass => {
    const subscription = glass.addListener('onStateChange', listener)
    return () => subscription.remove()
  }, nothing)

/** Counts late frames; answers how to stop. */
export const watchFrames = (frames: number, listener: (stats: FrameStats) => void): (() => void) =>
  ask(glass => {
    const subscription = glass.addListener('onFrameStats', listener)
    glass.startFrameWatch(frames)
    return () => {
      subscription.remove()
      glass.stopFrameWatch()
    }
  }, nothing)

let view: ComponentType<LiquidGlassViewProps> | null | undefined

export function getLiquidGlassView() {
  if (view === undefined) view = ask(() => requireNativeComponent<LiquidGlassViewProps>('LiquidGlass'), null)
  return view
}
