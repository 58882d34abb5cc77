/** Maps a list; when every item stays the same object, so does the list, and nobody redraws. */
export function mapChanged<T>(items: T[], change: (item: T) => T): T[] {
  const changed = items.map(change)
  return changed.every((item, i) => item === items[i]) ? items : changed
}
