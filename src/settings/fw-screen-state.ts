import { create } from 'zustand'

interface FwScreen {
  /** Whether the firmware page is showing. */
  open: boolean
  updatingModuleId: string | null
  /** The hub id of the same module. */
  updatingCanonicalId: string | null
  /** Height of the banner above the signed-in screens, which add it to their keyboard offset. */
  bannerHeight: number
}

/** Marks the local notices of the firmware job. */
export const FW_NOTIF_KIND = 'fw-update'

export const useFwScreen = create<FwScreen>(() => ({
  open: false,
  updatingModuleId: null,
  updatingCanonicalId: null,
  bannerHeight: 0,
}))

/** Readers wake only when a value really changes. */
function update(change: Partial<FwScreen>) {
  const state = useFwScreen.getState()
  const fields = Object.keys(change) as (keyof FwScreen)[]
  if (fields.some(field => state[field] !== change[field])) useFwScreen.setState(change)
}

export const setFwUpdating = (moduleId: string | null, canonicalId: string | null = null) =>
  update({ updatingModuleId: moduleId, updatingCanonicalId: moduleId === null ? null : canonicalId })

export const isFwUpdating = (moduleId: string) => useFwScreen.getState().updatingModuleId === moduleId

export const isFwUpdatingHub = (hubId: string) =>
  useFwScreen.getState().updatingCanonicalId?.toLowerCase() === hubId.toLowerCase()

let cancelUpdate: (() => Promise<void>) | null = null

/** The firmware job hands in how to cancel its running update and wait for its end. */
export function setFwCanceller(canceller: (() => Promise<void>) | null) {
  cancelUpdate = canceller
}

/** Resolves once no update of this module runs any more. */
export async function cancelFwUpdateOf(moduleId: string) {
  if (isFwUpdating(moduleId)) await cancelUpdate?.()
}

export const setFwScreenOpen = (open: boolean) => update({ open })

export const isFwScreenOpen = () => useFwScreen.getState().open

export const setFwBannerHeight = (pixels: number) => update({ bannerHeight: Math.max(0, Math.round(pixels)) })

export const useFwBannerHeight = () => useFwScreen(state => state.bannerHeight)
