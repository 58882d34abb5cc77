import { useEffect, useState } from 'react'
import { type InstallerToken, installerUnlock, unlockFresh } from '@/core/keys/installer-unlock'
import { useOnArrival } from '@/navigation/arrival'

/** The token with which an installer may change radio codes: undefined until the phone has looked, null without one. */
export function useInstallerToken(accountId: number) {
  const [token, setToken] = useState<InstallerToken | null>()

  // Also after the lock screen. What was there stays on the page meanwhile.
  useEffect(() => {
    let isWanted = true
    void installerUnlock.load(accountId).then(loaded => isWanted && setToken(loaded))
    return () => {
      isWanted = false
    }
  }, [accountId])

  function drop() {
    void installerUnlock.clear()
    setToken(null)
  }
  /** Answers the token as long as it is worth something. */
  function fresh() {
    if (unlockFresh(token, accountId, Date.now())) return token?.token
    if (token) drop()
    return undefined
  }
  function keep(unlocked: InstallerToken) {
    void installerUnlock.save(unlocked)
    setToken(unlocked)
  }

  useEffect(() => {
    if (!token) return
    const timer = setTimeout(
      () => {
        void installerUnlock.clear()
        setToken(null)
      },
      Math.max(0, token.expiresAt - Date.now()),
    )
    return () => clearTimeout(timer)
  }, [token])
  // In the background the timer stood still.
  useOnArrival(() => void fresh())
  return { token, fresh, keep, drop }
}
