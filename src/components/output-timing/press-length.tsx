import { useT } from '@/i18n/lookup'
import { fmtDuration } from '@/i18n/time-texts'
import { MAX_PULSE_MS } from '@/protocol/commands'
import { ChipRow } from '../form/chip-row'
import { DurationChips } from './duration-chips'

interface PressLengthProps {
  label: string
  pulseMs: number
  /** In seconds. */
  presets: readonly number[]
  minMs: number
  onChange(pulseMs: number): void
}

/** How long an output is pressed, chosen in seconds. */
export function PressLength({ label, pulseMs, presets, minMs, onChange }: PressLengthProps) {
  const { lang } = useT()
  return (
    <ChipRow label={label}>
      <DurationChips
        label={label}
        value={pulseMs / 1000}
        presets={presets}
        fmt={seconds => fmtDuration(seconds * 1000, lang)}
        onChange={seconds => onChange(Math.round(seconds * 1000))}
        min={minMs / 1000}
        max={MAX_PULSE_MS / 1000}
        allowDecimal
      />
    </ChipRow>
  )
}
