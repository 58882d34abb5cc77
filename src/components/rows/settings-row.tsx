import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChevrons } from '@/i18n/i18n'
import { Icon, type IconName } from '@/ui/icon'
import { glassWell, radius, useTheme } from '@/ui/theme'
import { AppText, Row } from '@/ui/ui'
import { Ruled } from './section'

export interface SettingsRowProps {
  icon: IconName
  title: string
  sub?: string
  /** How the setting stands, in a word or two. */
  value?: string
  /** In place of the arrow. */
  trailing?: ReactNode
  disabled?: boolean
  onPress?(): void
}

export function SettingsRow({
  icon,
  title,
  sub,
  value,
  trailing,
  disabled = false,
  onPress,
}: SettingsRowProps) {
  const theme = useTheme()
  const { c } = theme
  const { forward } = useChevrons()
  const faded = disabled && styles.faded
  return (
    <Ruled>
      <Row
        onPress={onPress}
        disabled={disabled}
        aria-disabled={disabled}
        leading={
          <View style={[glassWell(theme, radius.full), styles.well, faded]}>
            <Icon name={icon} size={18} color={c.accent} />
          </View>
        }
        trailing={
          <>
            {value !== undefined && (
              <AppText variant="caption" color={c.textDim} numberOfLines={1} style={styles.value}>
                {value}
              </AppText>
            )}
            {trailing ?? (onPress && <Icon name={forward} size={18} color={c.textFaint} style={faded} />)}
          </>
        }
      >
        <AppText variant="label" weight="bold" style={faded}>
          {title}
        </AppText>
        {sub !== undefined && (
          <AppText variant="caption" color={c.textDim}>
            {sub}
          </AppText>
        )}
      </Row>
    </Ruled>
  )
}

const styles = StyleSheet.create({
  well: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  value: { maxWidth: 120 },
  faded: { opacity: 0.45 },
})
