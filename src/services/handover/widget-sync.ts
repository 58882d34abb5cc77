import { rememberedDeviceIds } from '@/ble/radio/device-addresses'
import { setWidgetState } from '@/core/keys/native-unlock'
import { useLangStore } from '@/i18n/language'
import { onChange } from '@/lib/on-change'
import { whenQuiet } from '@/lib/when-quiet'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { selectedHouse, useHouseStore } from '@/store/house-store'
import { buildWidgetState } from './widget-state'

/** Doors are heard of often; the phone draws its widgets anew each time. */
const QUIET_MS = 400

/** Hands the home-screen widgets what they show, soon. */
export const syncWidgetState = whenQuiet(QUIET_MS, async isNewest => {
  const deviceIds = await rememberedDeviceIds()
  if (!isNewest()) return
  const state = buildWidgetState({
    ...useStore.getState(),
    house: selectedHouse(),
    houses: useHouseStore.getState().houses,
    quickOrder: useSettings.getState().quickOrder,
    lang: useLangStore.getState().lang,
    deviceIds,
    now: Date.now(),
  })
  setWidgetState(JSON.stringify(state))
})

let isStarted = false

/** Keeps the widgets current for the rest of the run: after a sign-out they learn that there are no doors. */
export function startWidgetSync(): void {
  if (isStarted) return
  isStarted = true
  onChange(useStore, ['modules', 'deviceDoor', 'activity'], syncWidgetState)
  onChange(useHouseStore, ['selectedId', 'houses'], syncWidgetState)
  onChange(useLangStore, ['lang'], syncWidgetState)
  onChange(useSettings, ['quickOrder'], syncWidgetState)
  syncWidgetState()
}
