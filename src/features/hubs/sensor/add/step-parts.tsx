import { type ReactNode, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { TextLink } from '@/components/form/text-link'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { Icon, type IconName } from '@/ui/icon'
import { LIVE_REGION } from '@/ui/live-region'
import { glassWell, radius, space, useTheme } from '@/ui/theme'

interface StepHeadProps {
  /** Without one the step waits. */
  icon?: IconName
  color?: string
  title: string
  children?: ReactNode
}

/** What a step is about. A screen reader tells it as the step changes. */
export function StepHead({ icon, color, title, children }: StepHeadProps) {
  const theme = useTheme()
  const { c } = theme
  return (
    <View style={styles.head}>
      <View style={[glassWell(theme, radius.full), styles.well]}>
        {icon ? (
          <Icon name={icon} size={48} color={color ?? c.accent} />
        ) : (
          <ActivityIndicator size="large" color={c.accent} />
        )}
      </View>
      <View {...LIVE_REGION.status} style={styles.texts}>
        <AppText variant="heading" weight="bold" center role="heading">
          {title}
        </AppText>
        {children}
      </View>
    </View>
  )
}

export function StepText({ text, isNote = false }: { text: string; isNote?: boolean }) {
  const { c } = useTheme()
  return (
    <AppText variant={isNote ? 'caption' : 'body'} color={c.textDim} center>
      {text}
    </AppText>
  )
}

/** For whose sensor doesn't come. */
export function Trouble({ isOpen, onToggle }: { isOpen: boolean; onToggle(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <>
      <TextLink title={t('addSensor.trouble')} onPress={onToggle} />
      {isOpen && (
        <GlassCard style={styles.trouble}>
          <AppText variant="label">{t('addSensor.waitWake')}</AppText>
          <AppText variant="caption" color={c.textDim}>
            {t('addDevice.sensorRestartNote')}
          </AppText>
        </GlassCard>
      )}
    </>
  )
}

export const useTrouble = () => {
  const [isOpen, setOpen] = useState(false)
  return { isOpen, onToggle: () => setOpen(!isOpen) }
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: space.lg, paddingVertical: space.lg },
  well: { width: 96, height: 96, alignItems: 'center', justifyContent: 'center' },
  texts: { alignSelf: 'stretch', gap: space.sm },
  trouble: { gap: space.sm, padding: space.lg },
})
