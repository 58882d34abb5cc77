import type { Href } from 'expo-router'
import { hubKey, type Module } from '@/model/records/module'
import { canSetUpWifi } from '@/protocol/firmware'
import { useStore } from '@/store/device-store'

/** The page that brings the hub online, for those who may. */
export function useWifiSetup(module: Module): Href | undefined {
  const firmware = useStore(({ deviceFw }) => deviceFw[hubKey(module)])
  const isOffered = !module.needsSetup && canSetUpWifi(module, firmware)
  return isOffered ? { pathname: '/(app)/wifi-setup', params: { id: module.id } } : undefined
}
