/** The trimmed text in an unchecked value; none when it is blank or no text. */
export function textOf(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined
}
