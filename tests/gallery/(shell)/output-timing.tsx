/*
 * Shows chips for choosing a duration and a panel for pairing, each with a text beneath that
 * proves its callback ran. The chips write seconds, which are multiplied by 1000 for the
 * formatter; the panel's test adds to a counter.
 */
import { useState } from 'react'
import { ChipRow } from '@/components/form/chip-row'
import { DurationChips } from '@/components/output-timing/duration-chips'
import { PairingPanel } from '@/components/output-timing/pairing-panel'
import { fmtDuration, useT } from '@/i18n/i18n'
import { space } from '@/ui/theme'
import { AppText, Card, Screen } from '@/ui/ui'

/** How long a gate stays open, and the panel that teaches its receiver a button. */
export default function OutputTiming() {
  const { t, lang } = useT()
  // Between the limits of 15 and 600 but none of the presets, so the chips start on a custom
  // value.
  const [seconds, setSeconds] = useState(95)
  // Counts `onTest` calls. The updater form keeps quick presses from being lost.
  const [presses, setPresses] = useState(0)
  return (
    <Screen contentStyle={{ gap: space.md }}>
      <Card>
        <ChipRow label={t('autoClose.delay.label')}>
          <DurationChips
            label={t('autoClose.delay.label')}
            value={seconds}
            presets={[30, 60, 120, 300]}
            fmt={preset => fmtDuration(preset * 1000, lang)}
            onChange={setSeconds}
            min={15}
            max={600}
          />
        </ChipRow>
        <AppText>{fmtDuration(seconds * 1000, lang)}</AppText>
      </Card>
      <Card>
        <PairingPanel
          action={2}
          burstSupported={false}
          defaultOpen
          onTest={async () => setPresses(count => count + 1)}
        />
        <AppText>{`${presses}×`}</AppText>
      </Card>
    </Screen>
  )
}
