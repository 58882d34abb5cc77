/*
 * Shows a slider over signal strengths and progress rings at set fractions. The slider writes the
 * threshold printed above it; the button steps the large ring through the same fractions that the
 * small rings show all at once.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useRowDir, useT } from '@/i18n/i18n'
import { GlassCard, GlassScreen, ProgressRing, ProximitySlider } from '@/ui/glass'
import { space } from '@/ui/theme'
import { AppText, Button, PhoneText } from '@/ui/ui'

/**
 * Ordered from strong signal to weak, matching the near label at the start and the far one at the
 * end.
 */
const STOPS = [-55, -65, -75, -85]
/**
 * Covers both ends and a sliver of 0.01. The values are React keys, so none may repeat.
 */
const PARTS = [0, 0.01, 0.25, 0.5, 0.62, 1]

export default function Measures() {
  const { t } = useT()
  const flexDirection = useRowDir()
  const [threshold, setThreshold] = useState(-65)
  // An index, not a fraction: 3 picks 0.5 and prints 50%. The button wraps it round, as (5 + 1) %
  // 6 is 0.
  const [part, setPart] = useState(3)
  return (
    <GlassScreen contentStyle={{ gap: space.lg }}>
      <GlassCard style={{ padding: space.lg, gap: space.md }}>
        <PhoneText weight="bold">{`${threshold} dBm`}</PhoneText>
        <ProximitySlider
          stops={STOPS}
          value={threshold}
          onChange={setThreshold}
          startLabel={t('prox.near')}
          endLabel={t('prox.far')}
        />
      </GlassCard>
      <GlassCard style={{ padding: space.lg, gap: space.lg, alignItems: 'center' }}>
        <ProgressRing progress={PARTS[part] ?? 0}>
          <AppText variant="title" weight="bold" center>
            {`${Math.round((PARTS[part] ?? 0) * 100)}%`}
          </AppText>
        </ProgressRing>
        <View style={{ flexDirection, flexWrap: 'wrap', gap: space.md }}>
          {PARTS.map(progress => (
            <ProgressRing key={progress} progress={progress} size={41} stroke={4} />
          ))}
        </View>
        <Button title={t('common.continue')} onPress={() => setPart((part + 1) % PARTS.length)} fullWidth />
      </GlassCard>
    </GlassScreen>
  )
}
