/**
 * For requests of which only the newest counts, however late the others are answered. The returned function begins one,
 * and tells from then on whether it is still the newest.
 */
export function newestOf() {
  let newest = 0
  return () => {
    const mine = ++newest
    return () => mine === newest
  }
}
