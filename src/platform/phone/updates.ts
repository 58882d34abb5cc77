import * as Updates from 'expo-updates'
import type { BundleUpdates } from '../contract'
import { hasReloaded, noteReload } from './app-state'
import { endRadio } from './radio'

export const updates: BundleUpdates = {
  isEnabled: Updates.isEnabled,
  updateId: Updates.isEmbeddedLaunch ? null : Updates.updateId,
  runtimeVersion: Updates.runtimeVersion,
  hasReloaded,
  check: () => Updates.checkForUpdateAsync(),
  async fetch() {
    const { isNew, manifest } = await Updates.fetchUpdateAsync()
    return { isNew, manifest: manifest && 'id' in manifest ? { id: manifest.id } : undefined }
  },
  async reload() {
    noteReload()
    const restartRadio = await endRadio()
    await Updates.reloadAsync().catch(error => {
      restartRadio()
      throw error
    })
  },
}
