/** None when the request got no answer. */
export function httpStatusOf(error: unknown): number | undefined {
  return (error as { response?: { status?: number } } | null)?.response?.status
}

/** The server's own word for why it refused, where it has one. */
export function errorCodeOf(error: unknown): unknown {
  return (error as { response?: { data?: { code?: unknown } | null } } | null)?.response?.data?.code
}
