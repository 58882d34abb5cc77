import { useEffect, useState } from 'react'
import { serverTrouble } from '@/core/session/connectivity'

/** Why the server can't be reached. Asks once: whoever then switches the internet on would read that a VPN may be why. */
export function useServerTrouble() {
  const [trouble, setTrouble] = useState<Awaited<ReturnType<typeof serverTrouble>>>()
  useEffect(() => {
    void serverTrouble().then(setTrouble)
  }, [])
  return trouble
}
