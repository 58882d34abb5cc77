export { MeshBackground } from './backdrop/mesh-background'
export { Badge, Dot, ReachBadge } from './badges'
export { Chip } from './chip'
export { DetailHeader } from './detail-header'
export { GlassCard } from './glass-card'
export { GlassCircleButton } from './glass-circle-button'
export { GlassScreen } from './glass-screen'
export { BeaconGlyph, DoorGlyph, LockGlyph } from './glyphs'
export { Dial } from './hold/dial'
export { HoldArea } from './hold/hold-area'
export {
  DIAL_HOLD_MS,
  successPulse,
  tapTeachGesture,
  teachFill,
  useSuccessPulse,
  wiggle,
} from './hold/hold-motion'
export { type HoldActions, useHold } from './hold/use-hold'
export { EASE_IN_OUT, EASE_OUT } from './motion'
export { inkOn } from './palette'
export { PressableScale } from './pressable-scale'
export { ProgressRing } from './progress-ring'
export { ProximitySlider } from './proximity-slider'
export { GlassTabBar, type GlassTabBarProps } from './tab-bar'
export { GLASS_BAR_GAP, GLASS_BAR_HEIGHT, GLASS_TAB_CLEARANCE, TAB_ICON_SIZE } from './tab-bar-size'
export { glassSurface } from './theme'
