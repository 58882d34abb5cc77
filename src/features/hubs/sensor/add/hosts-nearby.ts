import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { keepScanning } from '@/ble/radio/long-scan'
import { ensureScanReady } from '@/ble/radio/permissions'
import { eligibleSensorHosts, nearSensorHosts } from '@/model/door-state/sensor-hosts'
import { hubKeyOf, type Module } from '@/model/records/module'
import { bleNameFor } from '@/protocol/gatt'
import { useSettings } from '@/settings/settings-store'
import { type DeviceStore, useStore } from '@/store/device-store'
import { useNowTick } from '@/ui/now-tick'

const LOOK_MS = 5000

/** The hubs that can take a new sensor. */
export function sensorHosts({ modules, deviceFw, deviceDoor, bleRssi }: DeviceStore): Module[] {
  const mayManage = (id: string) => modules.find(module => module.id === id)?.myCanManageSettings === true
  return eligibleSensorHosts(modules, deviceFw, deviceDoor, mayManage, bleRssi, Date.now())
}

export const useSensorHosts = (): Module[] => useStore(useShallow(sensorHosts))

/** The hosts that are near. One that once was stays, so that the list doesn't jump under a finger. */
export function useHostsNearby(hosts: Module[], asked: string | undefined): Module[] {
  const [listed, setListed] = useState<string[]>([])
  const now = useNowTick(LOOK_MS)
  const near = useStore(
    useShallow(({ deviceDoor, bleRssi }) => nearSensorHosts(hosts, listed, deviceDoor, bleRssi, asked, now)),
  )
  const ids = near.map(({ id }) => id)
  if (ids.join() !== listed.join()) setListed(ids)
  return near
}

/** Hears which of the hubs are near, where the app doesn't listen for them anyway. */
export function useHostScan(hosts: Module[]): void {
  const isFocused = useIsFocused()
  const listensAnyway = useSettings(({ bleMode }) => bleMode === 'auto')
  const isCalibrating = useStore(({ calibrating }) => calibrating)
  const runs = isFocused && !listensAnyway && !isCalibrating
  const hubs = hosts
    .filter(({ bleEnabled }) => bleEnabled)
    .map(({ canonicalId }) => canonicalId)
    .sort()
    .join()

  const isWanted = runs && hubs !== ''
  useEffect(() => {
    // The phone asks for what it lacks; the scan begins with its answer.
    if (isWanted) void ensureScanReady()
  }, [isWanted])
  useEffect(() => {
    if (!isWanted) return
    return keepScanning(hubs.split(',').map(bleNameFor), (hubId, rssi) => {
      const { modules, setBleRssi } = useStore.getState()
      const module = modules.find(({ canonicalId }) => hubKeyOf(canonicalId) === hubKeyOf(hubId))
      if (module) setBleRssi(module.id, rssi)
    })
  }, [isWanted, hubs])
}
