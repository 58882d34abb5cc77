/*
 * Raises toasts and unlock errors by writing to the device store, with the toast and the result
 * modal mounted on the same page. Those two get no props, so the buttons reach them through the
 * store alone. The cooldown is written as a moment, 1200 ms after the press, not as a length.
 */
import { tr } from '@/i18n/lookup'
import { Toast } from '@/shell/signed-in/toast'
import { UnlockResultModal } from '@/shell/signed-in/unlock-result-modal'
import { useStore } from '@/store/device-store'
import { GlassScreen } from '@/ui/glass'
import { space } from '@/ui/theme'
import { Button } from '@/ui/ui'

/**
 * Read once when the module loads, outside React, so the plain functions below can call these
 * actions without a hook.
 */
const { showToast, showUnlockError } = useStore.getState()
/**
 * Stands in for sending again: the toast shows that the modal called it.
 */
const retry = () => showToast('Tried again')

/** What is told of a person who had a code at two keypads. */
const oldCodes = () =>
  [
    tr('toast.removed', { name: 'Reza Amini' }),
    ...['Front', 'Parking'].map(device => tr('keypad.oldCode.keypad', { name: 'Reza Amini', device })),
  ].join('\n')

/** What the shell says above every page. */
export default function Messages() {
  return (
    <GlassScreen tabBar contentStyle={{ gap: space.md }}>
      <Button title="Toast" onPress={() => showToast('Command sent to Building')} />
      <Button title="Old codes" onPress={() => showToast(oldCodes())} />
      <Button
        title="Cooldown"
        onPress={() => useStore.setState({ unlockCooldownUntil: Date.now() + 1200 })}
      />
      <Button
        title="Not sent"
        onPress={() => showUnlockError('Couldn’t reach the Zemi Hub.', { outcome: 'not-sent', retry })}
      />
      <Button
        title="Bluetooth off"
        onPress={() =>
          showUnlockError('Bluetooth is off. Turn it on.', {
            retry,
            action: { label: 'Open settings', run: () => showToast('Settings opened') },
          })
        }
      />
      <Button
        title="Unknown"
        onPress={() => showUnlockError('Look at the door first.', { outcome: 'outcome-unknown' })}
      />
      <Toast />
      <UnlockResultModal />
    </GlassScreen>
  )
}
