/** What the user is taking from whom at this moment, by person id. Until the end of it they still seem to have it. */
const underWay = new Map<string, Promise<unknown>>()

/** Whatever else is to be done with the person's access waits for the end of this. */
export function noteTaking<T>(personId: string, taking: Promise<T>): Promise<T> {
  const all = Promise.allSettled([underWay.get(personId), taking])
  underWay.set(personId, all)
  void all.then(() => {
    if (underWay.get(personId) === all) underWay.delete(personId)
  })
  return taking
}

/** From then on the store tells what the person still has. */
export async function takingsEnd(personId: string): Promise<void> {
  while (underWay.has(personId)) await underWay.get(personId)
}
