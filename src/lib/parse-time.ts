/** An ISO time in ms; none when it is missing or unreadable. */
export function parseTime(iso: string | null | undefined): number | undefined {
  const time = iso ? Date.parse(iso) : Number.NaN
  return Number.isNaN(time) ? undefined : time
}
