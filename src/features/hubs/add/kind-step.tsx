import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { openRoute } from '@/navigation/open-route'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { LockGlyph } from '@/ui/glyphs'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, space, useTheme } from '@/ui/theme'
import { StepTitle } from './step-title'

export function KindStep({ onHub }: { onHub(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <>
      <StepTitle text={t('addDevice.stepKind')} />
      <KindCard
        icon={<LockGlyph size={24} color={c.accent} />}
        title={t('addDevice.kindLock')}
        hint={t('addDevice.kindLockHint')}
        onPress={onHub}
      />
      <KindCard
        icon={<Icon name="radio-outline" size={24} color={c.accent} />}
        title={t('addDevice.kindSensor')}
        hint={t('addDevice.kindSensorHint')}
        onPress={() => openRoute('/(app)/add-sensor')}
      />
    </>
  )
}

interface KindCardProps {
  icon: ReactNode
  title: string
  hint: string
  onPress(): void
}

function KindCard({ icon, title, hint, onPress }: KindCardProps) {
  const theme = useTheme()
  const { forward } = useChevrons()
  return (
    <PressableScale role="button" onPress={onPress}>
      <GlassCard style={[styles.card, { flexDirection: useRowDir() }]}>
        <View style={[glassWell(theme), styles.well]}>{icon}</View>
        <View style={styles.texts}>
          <AppText weight="bold">{title}</AppText>
          <AppText variant="caption" color={theme.c.textDim}>
            {hint}
          </AppText>
        </View>
        <Icon name={forward} size={18} color={theme.c.textFaint} />
      </GlassCard>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.md, padding: space.lg },
  well: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
})
