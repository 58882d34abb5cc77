import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DoorArt } from '@/components/device/art/DoorArt'
import { FieldLabel } from '@/components/form/field-label'
import { useT } from '@/i18n/lookup'
import {
  DOOR_STYLE_TYPES,
  type DoorStyle,
  defaultStyle,
  STYLE_LABEL,
  styleOptions,
  withOption,
} from '@/model/doors/door-styles'
import { AppText } from '@/ui/app-text'
import { Chip } from '@/ui/chip'
import { chosen } from '@/ui/chosen'
import { Icon } from '@/ui/icon'
import { isTextLarge } from '@/ui/large-text'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, space, useTheme } from '@/ui/theme'

interface StylePickerProps {
  value?: DoorStyle
  disabled: boolean
  onChange(style?: DoorStyle): void
}

/** Made once: a picture is drawn anew for each new object. */
const DEFAULTS = DOOR_STYLE_TYPES.map(defaultStyle)

const LEAVES = [1, 2] as const
const SWINGS = ['in', 'out'] as const

/** How the door looks and moves. */
export function StylePicker({ value, disabled, onChange }: StylePickerProps) {
  const { c } = useTheme()
  const { t } = useT()
  const options = value && styleOptions(value.type, value)
  return (
    <View style={styles.picker}>
      <FieldLabel text={t('style.title')} />
      <AppText variant="caption" color={c.textDim}>
        {t('style.hint')}
      </AppText>
      <MirroredRow style={styles.grid}>
        <Tile label={t('style.none')} on={!value} disabled={disabled} onPress={() => onChange(undefined)}>
          <Icon name="help-circle-outline" size={30} color={c.textDim} />
        </Tile>
        {DEFAULTS.map(style => {
          const isOn = style.type === value?.type
          return (
            <Tile
              key={style.type}
              label={t(STYLE_LABEL[style.type])}
              on={isOn}
              disabled={disabled}
              onPress={() => onChange(isOn ? value : style)}
            >
              <DoorArt kind="door" position="closed" still style={isOn ? value : style} />
            </Tile>
          )
        })}
      </MirroredRow>
      {value && <StylePreview key={JSON.stringify(value)} style={value} />}
      {value && options?.leaves && (
        <Options
          title={t('style.leaves')}
          options={LEAVES.map(leaves => ({ value: leaves, label: t(`style.leaves.${leaves}`) }))}
          value={value.leaves}
          disabled={disabled}
          onChange={leaves => onChange(withOption(value, { leaves }))}
        />
      )}
      {value && options?.sides && (
        <Options
          title={t(options.sideLabel)}
          options={options.sides.map(side => ({ value: side, label: t(`style.side.${side}`) }))}
          value={value.side}
          disabled={disabled}
          onChange={side => onChange(withOption(value, { side }))}
        />
      )}
      {value && options?.opens && (
        <Options
          title={t('style.opens')}
          options={SWINGS.map(opens => ({ value: opens, label: t(`style.opens.${opens}`) }))}
          value={value.opens}
          disabled={disabled}
          onChange={opens => onChange(withOption(value, { opens }))}
        />
      )}
    </View>
  )
}

interface TileProps {
  label: string
  on: boolean
  disabled: boolean
  onPress(): void
  children: ReactNode
}

function Tile({ label, on, disabled, onPress, children }: TileProps) {
  const theme = useTheme()
  const { c } = theme
  const inRow = isTextLarge() ? 2 : 3
  const width = `${Math.floor(94 / inRow)}%` as const
  return (
    <PressableScale
      role="button"
      aria-label={label}
      {...chosen(on)}
      disabled={disabled}
      onPress={onPress}
      style={[glassWell(theme), styles.tile, { flexBasis: width }, on && { borderColor: c.accent }]}
    >
      <View aria-hidden style={styles.picture}>
        {children}
      </View>
      <AppText variant="caption" center weight={on ? 'bold' : 'regular'} color={on ? c.accent : c.textDim}>
        {label}
      </AppText>
    </PressableScale>
  )
}

const PREVIEW_MS = 1600

/** The door as it opens and closes. */
function StylePreview({ style }: { style: DoorStyle }) {
  const theme = useTheme()
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    const timer = setInterval(() => setOpen(open => !open), PREVIEW_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <View aria-hidden style={[glassWell(theme), styles.preview]}>
      <DoorArt kind="door" position={isOpen ? 'open' : 'closed'} style={style} />
    </View>
  )
}

interface OptionsProps<T> {
  title: string
  options: { value: T; label: string }[]
  value: T | undefined
  disabled: boolean
  onChange(value: T): void
}

function Options<T extends string | number>({ title, options, value, disabled, onChange }: OptionsProps<T>) {
  return (
    <View style={styles.options}>
      <FieldLabel text={title} />
      <MirroredRow style={styles.chips}>
        {options.map(option => (
          <Chip
            key={option.value}
            label={option.label}
            active={option.value === value}
            disabled={disabled}
            onPress={() => onChange(option.value)}
          />
        ))}
      </MirroredRow>
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { gap: space.sm },
  grid: { flexWrap: 'wrap', justifyContent: 'space-between', rowGap: space.sm },
  tile: { padding: space.sm, gap: space.xs, alignItems: 'center' },
  picture: { width: '100%', height: 58, alignItems: 'center', justifyContent: 'center' },
  preview: { height: 130, padding: space.md, marginTop: space.sm },
  options: { gap: space.sm, marginTop: space.sm },
  chips: { flexWrap: 'wrap', gap: space.sm },
})
