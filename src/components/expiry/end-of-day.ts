/** The last minute of the day so many days from now, on the phone's clock. */
export function endOfDayIn(days: number, now = Date.now()): Date {
  const end = new Date(now)
  end.setDate(end.getDate() + days)
  end.setHours(23, 59, 0, 0)
  return end
}
