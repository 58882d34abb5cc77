import { create } from 'zustand'

/** How high the bar at the lower edge of the page in front is; what floats there stays above it. */
export const useBarHeight = create<{ height: number }>()(() => ({ height: 0 }))
