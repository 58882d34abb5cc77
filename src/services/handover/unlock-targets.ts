import { useEffect } from 'react'
import { rememberedDeviceIds, setDeviceRememberedListener } from '@/ble/radio/device-addresses'
import { invalidateWarmSignatures } from '@/ble/warm/presign'
import {
  clearNativeAccountState,
  clearPrimaryTarget,
  setCredentialKey,
  setDoors,
  setPrimaryTarget,
} from '@/core/keys/native-unlock'
import { currentUnlockKeyName, hydrateUnlockKey, subscribeUnlockKeyChanges } from '@/core/keys/unlock-key'
import { restoreNativeLease } from '@/core/keys/unlock-lease'
import { useAuthStore } from '@/core/session/auth-store'
import { isRtl, useLangStore } from '@/i18n/language'
import { tr } from '@/i18n/lookup'
import { newestOf } from '@/lib/newest'
import { onChange } from '@/lib/on-change'
import { defaultHub, usableHubs } from '@/model/doors/default-hub'
import { isMainDoor } from '@/model/doors/door-channel'
import { parkingCmd } from '@/model/doors/gate-commands'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { hubKey } from '@/model/records/module'
import type { Unsubscribe } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { startNfcTagSync, syncNfcTags } from './nfc-tag-store'
import { startWidgetSync, syncWidgetState } from './widget-sync'

/** Hands the native unlock part what widgets, tags and notices may open. */
export function useUnlockTargetSync(): void {
  useEffect(startUnlockTargetSync, [])
}

export function startUnlockTargetSync(): Unsubscribe {
  const sync = () => void syncUnlockTarget()
  sync()
  startWidgetSync()
  startNfcTagSync()
  setDeviceRememberedListener(() => {
    sync()
    syncWidgetState()
    syncNfcTags()
  })
  const stops = [
    onChange(useStore, ['modules'], sync),
    onChange(useSettings, ['primaryLockId'], sync),
    onChange(useLangStore, ['lang'], sync),
    subscribeUnlockKeyChanges(() => {
      invalidateWarmSignatures()
      sync()
      syncWidgetState()
      const { modules, _syncAllowlist } = useStore.getState()
      for (const { id } of modules) void _syncAllowlist(id)
    }),
  ]
  return () => {
    for (const stop of stops) stop()
    setDeviceRememberedListener(null)
  }
}

const beginRun = newestOf()

/** Tells the native part the key to sign with and the hubs to open. Of several runs only the newest does. */
export async function syncUnlockTarget(): Promise<void> {
  const isNewest = beginRun()
  const keyName = await hydrateUnlockKey()
    .then(currentUnlockKeyName)
    .catch(() => undefined)
  if (!isNewest()) return
  if (keyName === undefined) {
    // A phone that can't read its notes now may go on with what it has.
    if (!useAuthStore.getState().user) clearNativeAccountState()
    return
  }
  if (!setCredentialKey(keyName)) {
    clearNativeAccountState()
    restoreNativeLease()
    return
  }
  const deviceIds = await rememberedDeviceIds()
  if (!isNewest() || !isStillKey(keyName)) return

  const { modules } = useStore.getState()
  // A car is driven only by its own control.
  const hubs = usableHubs(modules).filter(({ endpoints }) => endpoints.every(({ kind }) => kind !== 'car'))
  const primary = defaultHub(hubs, useSettings.getState().primaryLockId)
  if (primary)
    setPrimaryTarget(
      primary.canonicalId,
      moduleDisplayName(primary),
      tr('near.notify.action'),
      isRtl(useLangStore.getState().lang),
      deviceIds[hubKey(primary)] ?? null,
      tr('toast.unlockNeedsOnline'),
    )
  else clearPrimaryTarget()
  setDoors({
    parkingLabel: tr('near.target.garage'),
    noDoorMsg: tr('scope.noDoorAccess'),
    noGarageMsg: tr('scope.noGarageAccess'),
    locks: hubs.map(hub => ({
      id: hub.canonicalId,
      name: moduleDisplayName(hub),
      deviceId: deviceIds[hubKey(hub)] ?? null,
      entry: hub.myCanDoor && hub.endpoints.some(isMainDoor),
      parking: parkingCmd(hub),
    })),
  })
}

/** The account may have got another key, or have left. */
function isStillKey(keyName: string): boolean {
  try {
    return currentUnlockKeyName() === keyName
  } catch {
    return false
  }
}
