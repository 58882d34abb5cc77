import { nativeModule } from '@/platform'
import { nativeUnlockBridge } from './native-unlock-module'

export type { PendingNativeUnlock } from './native-unlock-module'

export const {
  NATIVE_ACCOUNT_KEYS_SUPPORTED,
  NFC_TAGS_SUPPORTED,
  ackPendingUnlocks,
  clearNativeAccountState,
  clearPrimaryTarget,
  drainPendingUnlocks,
  nativeLeaseFresh,
  nativeUnlock,
  nfcCancel,
  nfcLaunchAllowed,
  nfcOpenLaunchSetting,
  nfcOpenSettings,
  nfcReadTag,
  nfcStatus,
  placedWidgetCount,
  requestPinWidget,
  setCredentialKey,
  setDoors,
  setNfcTags,
  setPrimaryTarget,
  setUnlockLease,
  setWidgetState,
} = nativeUnlockBridge(nativeModule('NativeUnlock'))
