import type { StoreApi } from 'zustand'
import { setBluetoothPowerListener } from '@/ble/radio/adapter'
import { setNativeUnlockListener } from '@/ble/reports/native-unlocks'
import { setDoorListener, setFwListener, setLinkRssiSink } from '@/ble/warm/hub-listeners'
import { useAuthStore } from '@/core/session/auth-store'
import { setForcedLogoutHandler } from '@/core/session/session'
import { useLangStore } from '@/i18n/language'
import { tr } from '@/i18n/lookup'
import { applyTagLabels } from '@/model/records/endpoint-labels'
import { hubKey, hubKeyOf } from '@/model/records/module'
import { network } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { generation } from './device/base/generation'
import { deriveNotifications } from './device/base/messages'
import { syncSensorSilence } from './device/doors/door-seen'
import { loadHouseEvents } from './device/load/feeds'
import { restoreCooldowns } from './device/roads/cooldown'
import { noteCommand, restoreLastCommands } from './device/roads/last-commands'
import type { DeviceStore } from './device-store'
import { turnToFirstDoors } from './first-doors'
import { useHouseStore } from './house-store'

/** Lets the store hear what it has to know of, for as long as the app runs. */
export function startListeners(store: StoreApi<DeviceStore>): void {
  const { getState, setState, subscribe } = store
  void restoreCooldowns()
  void restoreLastCommands()

  setForcedLogoutHandler(accountId => getState().reset(accountId))
  setFwListener((...report) => getState()._onFwSeen(...report))
  setDoorListener((...report) => getState()._onDoorSeen(...report))
  setNativeUnlockListener((deviceId, { parking, at }) => noteCommand(String(deviceId), parking, at))
  setLinkRssiSink((hubId, rssi) => {
    const hub = hubKeyOf(hubId)
    for (const module of getState().modules)
      if (hubKey(module) === hub) getState().setBleRssi(module.id, rssi)
  })
  setBluetoothPowerListener(bleOn => {
    if (bleOn !== getState().bleOn) setState({ bleOn })
  })

  subscribe((now, before) => {
    const isSame =
      now.modules === before.modules &&
      now.sensorSeen === before.sensorSeen &&
      now.deviceDoor === before.deviceDoor
    if (!isSame) syncSensorSilence(store)
  })

  useHouseStore.subscribe(({ houses, selectedId }, before) => {
    if (selectedId === null || selectedId === before.selectedId) return
    void loadHouseEvents(store, selectedId)
    // Another house takes the place of one that somebody has lost, and its doors may have the same names.
    const lost = before.houses.find(({ id }) => id === before.selectedId)
    if (lost && lost.my_role !== 'owner' && houses.every(({ id }) => id !== lost.id))
      getState().addToast(tr('inbox.house.removed', { house: lost.name }))
  })
  turnToFirstDoors(store)

  useLangStore.subscribe(({ lang }, before) => {
    const { modules, notifications } = getState()
    if (lang === before.lang || modules.length === 0) return
    setState({
      modules: modules.map(module => ({ ...module, endpoints: applyTagLabels(module.endpoints) })),
      notifications: deriveNotifications(modules, notifications),
    })
    // The names of roles and of people without one were made in the old language, too.
    void getState().reloadAfterChange()
  })

  let wasConnected: boolean | null = true
  network?.subscribe(async ({ connected }) => {
    // What was asked for before the connection was lost gets no answer any more.
    if (connected && !wasConnected) generation.news++
    wasConnected = connected
    if (!connected) return
    // A load that runs may have begun without a connection.
    if (getState().loading) await getState().fetchAll()
    if (getState().error !== null) void getState().fetchAll()
  })

  const tellAccount = ({ user } = useAuthStore.getState()) => {
    if (user) useSettings.getState().setAccount(user.id)
  }
  tellAccount()
  useAuthStore.subscribe((now, before) => {
    if (now.user?.id !== before.user?.id) tellAccount(now)
  })
}
