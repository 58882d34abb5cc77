import { cloneElement, isValidElement, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChevrons } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { isTextLarge } from '@/ui/large-text'
import { Row } from '@/ui/list'
import { glassWell, radius, space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { Ruled } from './section'

export interface SettingsRowProps {
  icon: IconName
  title: string
  /** Below the title, for what takes more than a word or two. */
  sub?: string
  subColor?: string
  /** How the setting stands, in a word or two. */
  value?: string
  valueColor?: string
  /** Numbers with an arrow between them read from left to right in Persian too. */
  valueLtr?: boolean
  /** In place of the arrow. */
  trailing?: ReactNode
  disabled?: boolean
  onPress?(): void
  /** Whether `children` show. The page keeps that, and changes it in `onPress`. */
  expanded?: boolean
  /** Controls that the row opens below itself. */
  children?: ReactNode
}

export function SettingsRow({
  icon,
  title,
  sub,
  subColor,
  value,
  valueColor,
  valueLtr = false,
  trailing,
  disabled = false,
  onPress,
  expanded = false,
  children,
}: SettingsRowProps) {
  const theme = useTheme()
  const { c } = theme
  const { forward } = useChevrons()
  const opens = Boolean(children)
  const arrow = opens ? (expanded ? 'chevron-up' : 'chevron-down') : onPress && forward
  const faded = disabled && styles.faded
  // A switch says the texts of its row.
  const isSwitch = isValidElement<{ hint?: string }>(trailing) && trailing.type === Toggle
  const unsaid = isSwitch && ({ importantForAccessibility: 'no' } as const)
  // Beside large letters the title would lose its words' ends.
  const isBelow = isTextLarge()
  const stands = value !== undefined && value !== '' && (
    <AppText
      variant="caption"
      color={valueColor ?? c.textDim}
      numberOfLines={1}
      style={[!isBelow && styles.value, valueLtr && { writingDirection: 'ltr' }]}
    >
      {value}
    </AppText>
  )
  return (
    <Ruled>
      <Row
        onPress={onPress}
        disabled={disabled}
        aria-disabled={disabled}
        aria-expanded={opens ? expanded : undefined}
        leading={
          <View style={[glassWell(theme, radius.full), styles.well, faded]}>
            <Icon name={icon} size={18} color={c.accent} />
          </View>
        }
        trailing={
          <>
            {!isBelow && stands}
            {(isSwitch ? cloneElement(trailing, { hint: sub }) : trailing) ??
              (arrow && <Icon name={arrow} size={18} color={c.textFaint} style={faded} />)}
          </>
        }
      >
        <AppText variant="label" weight="bold" style={faded} {...unsaid}>
          {title}
        </AppText>
        {isBelow && stands}
        {sub !== undefined && (
          <AppText variant="caption" color={subColor ?? c.textDim} {...unsaid}>
            {sub}
          </AppText>
        )}
      </Row>
      {expanded && opens && <View style={styles.body}>{children}</View>}
    </Ruled>
  )
}

const styles = StyleSheet.create({
  well: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  value: { maxWidth: '45%' },
  faded: { opacity: 0.45 },
  body: { gap: space.md, paddingBottom: space.md },
})
