/** What access the user is taking away at this moment, by person id. Until the end of it people still seem to have it. */
const underWay = new Map<string, Promise<unknown>>()

/** Whatever else is to be done with the person's access waits for the end of this. */
export function noteRevocation<T>(personId: string, request: Promise<T>): Promise<T> {
  const all = Promise.allSettled([underWay.get(personId), request])
  underWay.set(personId, all)
  void all.then(() => {
    if (underWay.get(personId) === all) underWay.delete(personId)
  })
  return request
}

/** From then on the store tells what the person still has. */
export async function revocationsEnd(personId: string): Promise<void> {
  while (underWay.has(personId)) await underWay.get(personId)
}
