import { hubKey, type Module } from '@/model/records/module'
import { otaUpdateAvailable } from '@/protocol/lock-protocol'
import { useStore } from '@/store/device-store'

/** The first of these hubs for which there is a newer firmware. */
export function useHubToUpdate(modules: Module[]): Module | undefined {
  return useStore(({ deviceFw, firmwareLatest }) =>
    modules.find(module => otaUpdateAvailable(deviceFw[hubKey(module)], firmwareLatest?.version)),
  )
}
