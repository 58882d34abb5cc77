import { useState } from 'react'
import { View } from 'react-native'
import { installerAPI } from '@/core/api/installer'
import {
  classifyUnlockError,
  type InstallerToken,
  PIN_LENGTH,
  unlockFromResponse,
} from '@/core/keys/installer-unlock'
import { currentSession } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { CodeInput } from '@/ui/code-input'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { space, useTheme } from '@/ui/theme'

interface PinSheetProps {
  visible: boolean
  accountId: number
  onUnlocked(token: InstallerToken): void
  onClose(): void
}

/** Asks for the PIN that installers get from the maker. */
export function InstallerPinSheet({ visible, ...form }: PinSheetProps) {
  const { t } = useT()
  return (
    <GlassSheet
      visible={visible}
      onClose={form.onClose}
      title={t('transmitter.pin.title')}
      style={{ gap: space.lg }}
    >
      <PinForm {...form} />
    </GlassSheet>
  )
}

function PinForm({ accountId, onUnlocked, onClose }: Omit<PinSheetProps, 'visible'>) {
  const { c } = useTheme()
  const { t } = useT()
  const [pin, setPin] = useState('')
  const [tries, setTries] = useState(0)
  const { busy, run, failure, forgetFailure } = useBusy()

  async function unlock() {
    const session = currentSession()
    const answer = await installerAPI.unlock(pin).catch(error => {
      if (classifyUnlockError(error).kind === 'wrong') {
        setPin('')
        setTries(tries + 1)
      }
      throw error
    })
    const token = unlockFromResponse(answer.data, accountId, Date.now())
    if (!token) throw new Error('The server’s answer holds no token')
    // What belongs to an account that has left must not be kept.
    if (session === currentSession()) onUnlocked(token)
    return undefined
  }
  return (
    <>
      <AppText color={c.textDim}>{t('transmitter.pin.hint')}</AppText>
      <CodeInput
        // A new one takes the keyboard again.
        key={tries}
        value={pin}
        onChange={entered => {
          setPin(entered)
          if (entered) forgetFailure()
        }}
        length={PIN_LENGTH}
        secret
        aria-label={t('transmitter.pin.title')}
      />
      {failure !== null && (
        <AppText role="status" color={c.danger} center>
          {failureText(failure, t)}
        </AppText>
      )}
      <View style={{ gap: space.sm }}>
        <Button
          title={t('transmitter.pin.continue')}
          loading={busy}
          disabled={pin.length < PIN_LENGTH}
          onPress={() => run(unlock)}
        />
        <Button variant="ghost" title={t('common.cancel')} disabled={busy} onPress={onClose} />
      </View>
    </>
  )
}

function failureText(failure: unknown, t: ReturnType<typeof useT>['t']): string {
  const problem = classifyUnlockError(failure)
  if (problem.kind === 'wrong') return t('transmitter.pin.wrong', { n: problem.attemptsLeft })
  if (problem.kind === 'locked') return t('transmitter.pin.locked', { n: problem.minutes })
  return t('transmitter.pin.offline')
}
