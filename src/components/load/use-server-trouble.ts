import { useEffect, useState } from 'react'
import { addConnectivityListener, serverTrouble } from '@/core/session/connectivity'

/** Why the server can't be reached, once the phone has told. */
export function useServerTrouble() {
  const [trouble, setTrouble] = useState<Awaited<ReturnType<typeof serverTrouble>>>()
  useEffect(() => {
    const look = () => void serverTrouble().then(setTrouble)
    look()
    return addConnectivityListener(look)
  }, [])
  return trouble
}
