/** Lets one call through in `ms`. */
export function oncePer(ms: number) {
  let last = Number.NEGATIVE_INFINITY
  return (now: number): boolean => {
    const since = now - last
    // Negative when the phone's clock was set back: that must not hold a door shut until then.
    if (since >= 0 && since < ms) return false
    last = now
    return true
  }
}
