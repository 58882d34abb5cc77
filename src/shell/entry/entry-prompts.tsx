import { useT } from '@/i18n/lookup'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { useBluetoothOnEntry } from './bluetooth-on-entry'
import { useFirstLoadDone } from './first-load-done'
import { useInternetOnEntry } from './internet-on-entry'

/** What keeps the phone from its doors when somebody enters the app: Bluetooth first, then the internet. */
export function useEntryPrompts() {
  const bluetooth = useBluetoothOnEntry(useFirstLoadDone())
  const internet = useInternetOnEntry(bluetooth.settled && !bluetooth.blocked)
  return { bluetooth, internet }
}

export function EntryPrompts({ bluetooth, internet }: ReturnType<typeof useEntryPrompts>) {
  const { t } = useT()
  return (
    <>
      <ConfirmModal
        visible={internet.offline}
        title={t('net.offline.title')}
        message={t('net.entry.message')}
        confirmLabel={t('ble.entry.openSettings')}
        onConfirm={internet.openSettings}
        onClose={internet.dismiss}
      />
      <ConfirmModal
        visible={bluetooth.blocked}
        title={t('ble.entry.blockedTitle')}
        message={t('ble.entry.blockedMessage')}
        confirmLabel={t('ble.entry.openSettings')}
        onConfirm={bluetooth.openSettings}
        onClose={bluetooth.dismiss}
      />
    </>
  )
}
