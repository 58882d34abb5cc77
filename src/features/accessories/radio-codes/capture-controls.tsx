import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import type { RadioFormCheck } from '@/model/doors/radio-form'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import type { CodeCapture } from './capture'

interface CaptureControlsProps {
  capture: CodeCapture
  busy: boolean
  /** What the card's form holds now. */
  check: RadioFormCheck
  onRead(code: string, periodUs: number): void
  onMessage(message: TextKey | undefined): void
  /** No tool is being looked for or listened to. */
  onOver(): void
}

/** Fills a card from the gate's own remote. */
export function CaptureControls({ capture, busy, check, onRead, onMessage, onOver }: CaptureControlsProps) {
  const { c } = useTheme()
  const { t } = useT()
  const { phase, band } = useStore(capture.state)
  const isFocused = useIsFocused()
  const isIdle = phase === 'idle'

  const leave = useEffectEvent(() => {
    if (capture.state.getState().phase !== 'idle') onMessage(undefined)
    void capture.stop()
  })
  // The lock screen takes the effects away, too, and the tool would stay connected behind it.
  useEffect(() => (isFocused ? () => leave() : undefined), [isFocused])
  const isOver = useEffectEvent(onOver)
  useEffect(() => {
    if (isIdle) isOver()
  }, [isIdle])

  const start = () => capture.start({ read: onRead, say: onMessage })
  async function stop() {
    onMessage(undefined)
    await capture.stop()
  }
  return (
    <View style={{ gap: space.md }}>
      <Button
        variant="secondary"
        title={t(isIdle ? 'transmitter.capture' : 'doors.radioCaptureStop')}
        icon={<Icon name="radio-outline" size={18} color={c.text} />}
        fullWidth
        disabled={busy}
        onPress={() => void (isIdle ? start() : stop())}
      />
      {phase === 'scanning' && <ActivityIndicator color={c.accent} />}
      {phase === 'listening' && (
        <MirroredRow style={styles.chips}>
          <Chip label={t('doors.radioBand433')} active={band === 433} onPress={() => capture.setBand(433)} />
          <Chip label={t('doors.radioBand315')} active={band === 315} onPress={() => capture.setBand(315)} />
          {check.ok && (
            <Chip label={t('doors.radioTestSend')} onPress={() => capture.testSend(check.code, check.t)} />
          )}
        </MirroredRow>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ chips: { flexWrap: 'wrap', justifyContent: 'center', gap: space.sm } })
