/** Lets callers that want the same thing at the same time share one run of it; a `key` tells several things apart. */
export function singleFlight<T, K = void>(run: (key: K) => Promise<T>) {
  const flights = new Map<K, Promise<T>>()

  function join(key: K): Promise<T> {
    const running = flights.get(key)
    if (running) return running
    const flight = run(key).finally(() => {
      if (flights.get(key) === flight) flights.delete(key)
    })
    flights.set(key, flight)
    return flight
  }

  /** Running flights go on, but nobody joins them any more. */
  join.forget = () => flights.clear()
  return join
}
