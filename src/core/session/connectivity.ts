import { network, type Unsubscribe } from '@/platform'

/** Anything but a clear no counts as online. */
const isYes = ({ connected }: { connected: boolean | null }) => connected !== false

/** Undefined where the phone can't tell. */
export async function isOnline(): Promise<boolean | undefined> {
  try {
    return network ? isYes(await network.fetch()) : undefined
  } catch {
    return undefined
  }
}

/** Why the server can't be reached: the phone may have no network, or one that doesn't lead there, as with a VPN. */
export const serverTrouble = async () => ((await isOnline()) === false ? 'net.offline' : 'net.noServer')

/** Tells the present state, and each state that the phone reports from then on, perhaps the same again. */
export const addConnectivityListener = (listener: (online: boolean) => void): Unsubscribe =>
  network?.subscribe(state => listener(isYes(state))) ?? (() => {})

/** Runs each time the connection returns after the phone was offline. */
export function onReconnected(run: () => void): Unsubscribe {
  let wasOnline = true
  return addConnectivityListener(online => {
    if (online && !wasOnline) run()
    wasOnline = online
  })
}
