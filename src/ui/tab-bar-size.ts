import { tabBar } from './theme'

export const GLASS_BAR_HEIGHT = tabBar.height
export const GLASS_BAR_GAP = 12

/** The room that the floating tab bar takes above the bottom inset. */
export const GLASS_TAB_CLEARANCE = GLASS_BAR_HEIGHT + GLASS_BAR_GAP
export const TAB_ICON_SIZE = 22
