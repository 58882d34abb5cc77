import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { fmtDuration } from '@/i18n/time-texts'
import { type Burst, busyMs } from '@/model/doors/bursts'
import { remoteLetter } from '@/model/doors/door-channel'
import { REMOTE_BUTTON_GUARD_MS } from '@/protocol/actuator-guard'
import {
  BURST_MAX_GAP_MS,
  BURST_MAX_REPEAT,
  BURST_MIN_GAP_MS,
  REMOTE_BUTTON_MIN_PULSE_MS,
  type RemoteAction,
} from '@/protocol/commands'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { ChipRow } from '../form/chip-row'
import { Folded } from '../form/folded'
import { DurationChips } from './duration-chips'
import { PressLength } from './press-length'

const TWICE: Burst = { pulseMs: 500, repeat: 2, gapMs: 1000 }

/** What the common receivers want to hear while they learn a button. */
const PAIR_PRESETS: { key: TextKey; burst: Burst }[] = [
  { key: 'garage.pair.preset.once', burst: { pulseMs: 500, repeat: 1, gapMs: 500 } },
  { key: 'garage.pair.preset.twice', burst: TWICE },
  { key: 'garage.pair.preset.triple', burst: { pulseMs: 300, repeat: 3, gapMs: 700 } },
  { key: 'garage.pair.preset.hold', burst: { pulseMs: 3000, repeat: 1, gapMs: 500 } },
]

const HOLD_S = [0.3, 0.5, 1, 2, 3, 5]
const COUNTS = [1, 2, 3, 5]
const GAPS_MS = [200, 500, 1000, 2000]

interface PairingPanelProps {
  action: RemoteAction
  /** Whether the hub can press several times for one command. */
  burstSupported: boolean
  /** Presses the button; ends when the hub has answered. Tells its failures itself. */
  onTest(burst: Burst): Promise<unknown>
  defaultOpen?: boolean
  /** The hub is busy with something else. */
  disabled?: boolean
}

/** Teaches a gate's receiver one of the hub's remote buttons. */
export function PairingPanel({
  action,
  burstSupported,
  onTest,
  defaultOpen = false,
  disabled = false,
}: PairingPanelProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const [burst, setBurst] = useState(TWICE)
  const [isBusy, setBusy] = useState(false)
  const change = (patch: Partial<Burst>) => setBurst(now => ({ ...now, ...patch }))

  const press = async () => {
    setBusy(true)
    await onTest(burst).catch(() => {})
    // Before that the hub would refuse another press.
    setTimeout(() => setBusy(false), Math.max(busyMs(burst), REMOTE_BUTTON_GUARD_MS))
  }
  return (
    <View style={styles.panel}>
      <Folded title={t('doors.pair')} defaultOpen={defaultOpen}>
        <AppText variant="caption" color={c.textDim}>
          {t('doors.pairHint')}
        </AppText>
        <MirroredRow style={styles.chips}>
          {PAIR_PRESETS.map(preset => (
            <Chip
              key={preset.key}
              size="sm"
              label={t(preset.key)}
              active={isSame(preset.burst, burst)}
              onPress={() => setBurst(preset.burst)}
            />
          ))}
        </MirroredRow>
        <PressLength
          label={t('garage.pair.hold')}
          pulseMs={burst.pulseMs}
          presets={HOLD_S}
          minMs={REMOTE_BUTTON_MIN_PULSE_MS}
          onChange={pulseMs => change({ pulseMs })}
        />
        <ChipRow label={t('garage.pair.count')}>
          <DurationChips
            label={t('garage.pair.count')}
            value={burst.repeat}
            presets={COUNTS}
            fmt={count => `${count}×`}
            onChange={repeat => change({ repeat })}
            min={1}
            max={BURST_MAX_REPEAT}
            unit="×"
          />
        </ChipRow>
        {burst.repeat > 1 && (
          <ChipRow label={t('garage.pair.gap')}>
            <DurationChips
              label={t('garage.pair.gap')}
              value={burst.gapMs}
              presets={GAPS_MS}
              fmt={gap => fmtDuration(gap, lang)}
              onChange={gapMs => change({ gapMs })}
              min={BURST_MIN_GAP_MS}
              max={BURST_MAX_GAP_MS}
              unit={t('unit.ms')}
            />
          </ChipRow>
        )}
        {burst.repeat > 1 && !burstSupported && (
          <AppText variant="caption" color={c.warmInk}>
            {t('garage.pair.needsFw')}
          </AppText>
        )}
        <Button
          variant="secondary"
          icon={<Icon name="radio-outline" size={18} color={c.text} />}
          title={`${t('doors.pair')} — ${remoteLetter(action)}`}
          disabled={isBusy || disabled}
          onPress={press}
        />
      </Folded>
    </View>
  )
}

const isSame = (a: Burst, b: Burst) => a.pulseMs === b.pulseMs && a.repeat === b.repeat && a.gapMs === b.gapMs

const styles = StyleSheet.create({
  panel: { gap: space.md },
  chips: { flexWrap: 'wrap', gap: space.sm, rowGap: space.md },
})
