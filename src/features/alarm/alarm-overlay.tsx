/** The alarm of a door, above everything else. */
export function AlarmOverlay() {
  return null
}
