import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { decimalDigits, inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { toAsciiDigits } from '@/lib/ascii-digits'
import { clamp } from '@/lib/clamp'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Chip } from '@/ui/chip'
import { MirroredRow, useMirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

interface DurationChipsProps {
  /** What the number is, for screen readers. */
  label: string
  value: number
  presets: readonly number[]
  /** The text of a preset's chip. */
  fmt(preset: number): string
  onChange(value: number): void
  min: number
  max: number
  allowDecimal?: boolean
  /** Stands behind the typed number; seconds unless told. */
  unit?: string
}

/** One number, chosen among presets or typed. Place it in a `ChipRow`, or in any row that wraps. */
export function DurationChips({
  label,
  value,
  presets,
  fmt,
  onChange,
  min,
  max,
  allowDecimal = false,
  unit,
}: DurationChipsProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const { inRow } = useMirroredRow()
  const [typed, setTyped] = useState('')
  const [isOpen, setOpen] = useState(false)
  const [valueBefore, setValueBefore] = useState(value)
  const isPreset = presets.includes(value)
  const isCustom = isOpen || !isPreset

  const choose = (preset: number) => {
    setOpen(false)
    onChange(preset)
  }
  const openField = () => {
    if (isOpen) return
    setTyped(isPreset ? '' : decimalDigits(value, lang))
    setOpen(true)
  }
  // Each edit counts at once: "Save" can be pressed while the field still has the focus.
  const edit = (text: string) => {
    setTyped(text)
    setOpen(true)
    const number = readNumber(text, allowDecimal)
    if (!text.trim()) onChange(valueBefore)
    else if (number !== undefined) onChange(clamp(number, min, max))
  }
  return inRow(
    <>
      {presets.map(preset => (
        <Chip
          key={preset}
          size="sm"
          label={inDigits(fmt(preset), lang)}
          active={!isCustom && preset === value}
          onPress={() => choose(preset)}
        />
      ))}
      <Chip size="sm" label={t('garage.custom')} active={isCustom} onPress={openField} />
      {isCustom && (
        <MirroredRow style={styles.custom}>
          <AuthField
            aria-label={label}
            value={typed}
            placeholder={decimalDigits(value, lang)}
            keyboardType={allowDecimal ? 'decimal-pad' : 'number-pad'}
            onFocus={() => setValueBefore(value)}
            onChangeText={edit}
            // What was out of bounds gives way to the number that counts.
            onBlur={() => setTyped(typed.trim() && decimalDigits(value, lang))}
            style={styles.field}
          />
          <AppText variant="label" color={c.textDim}>
            {unit ?? t('unit.seconds')}
          </AppText>
        </MirroredRow>
      )}
    </>,
  )
}

/** The number that a text begins with, typed on whatever keyboard. */
function readNumber(text: string, allowDecimal: boolean): number | undefined {
  const ascii = toAsciiDigits(text).replace(/[٫,]/, '.')
  const number = allowDecimal ? Number.parseFloat(ascii) : Number.parseInt(ascii, 10)
  return Number.isFinite(number) ? number : undefined
}

const styles = StyleSheet.create({
  custom: { alignItems: 'center', gap: space.sm },
  field: { width: 88, height: 40 },
})
