import { useEffect, useState } from 'react'
import { onReconnected } from '@/core/session/connectivity'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { waitWithin } from '@/lib/wait-within'
import { appState, facts } from '@/platform'
import { alarmNotificationsOk, isReachable, registerLate } from '@/services/notices/push'
import { useSettings } from '@/settings/settings-store'

/** Where all is well, the server knows the phone by then. A phone without a push service would look for half a minute. */
const PATIENCE_MS = 5000

/** Why no alarm would reach this phone, once that is sure. Only who armed the door has been asked about their phone. */
export function useAlarmGap(isArmed: boolean): TextKey | undefined {
  const isWanted = useSettings(({ notifPrefs }) => notifPrefs.alarm !== false)
  const [gap, setGap] = useState<TextKey>()
  const isWatched = isArmed && !facts.IS_WEB

  useEffect(() => {
    if (!isWatched) return
    const tell = async () => {
      const lets = await alarmNotificationsOk().catch(() => false)
      if (lets) setGap((await isReachable()) ? undefined : 'alarm.setup.cutOff')
      else setGap('alarm.setup.notifications.hint')
    }
    const look = () => {
      const registration = registerLate().catch(() => {})
      void waitWithin(registration, PATIENCE_MS).then(tell)
      void registration.then(tell)
    }
    look()
    const stopReturns = appState.subscribe(state => {
      if (state === 'active') look()
    })
    const stopReconnects = onReconnected(look)
    return () => {
      stopReturns()
      stopReconnects()
    }
  }, [isWatched])

  if (!isWatched) return undefined
  return isWanted ? gap : 'alarm.setup.notifications.hint'
}
