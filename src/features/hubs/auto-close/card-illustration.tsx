import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { HoldOpenButton } from '@/components/device/hold-open/HoldOpenButton'
import { ArtWell } from '@/components/device/well/art-well'
import { artFor } from '@/components/device/well/pictures'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { radius, space, useTheme } from '@/ui/theme'

/** The card of an open gate, with the button that keeps it open to try out. It moves nothing. */
export function AutoCloseCardIllustration({ label }: { label: string }) {
  const { dark, c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const [held, setHeld] = useState(false)
  const state = t(held ? 'autoClose.card.held' : 'door.open')
  return (
    <GlassCard style={styles.card}>
      <ArtWell
        source={artFor({ kind: 'parking' }, dark)}
        height={120}
        radius={radius.cardInner}
        pad={space.sm}
      />
      <AppText weight="bold" center numberOfLines={1}>
        {label}
      </AppText>
      <View>
        <View style={[styles.line, { flexDirection }]}>
          <AppText variant="label" color={c.warmInk}>
            {state}
          </AppText>
          <HoldOpenButton moduleId="" endpointId={0} holding={held} onPress={() => setHeld(!held)} />
        </View>
        {/* The unseen words bring the arrow under the button. */}
        <View aria-hidden style={[styles.line, { flexDirection }]}>
          <AppText variant="label" style={styles.unseen}>
            {state}
          </AppText>
          <View style={styles.callout}>
            <Icon name="arrow-up" size={16} color={c.accent} />
            <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
              <AppText variant="caption" weight="bold" color={c.accent}>
                {t(held ? 'autoClose.card.held' : 'autoClose.p2.callout')}
              </AppText>
            </View>
          </View>
        </View>
      </View>
    </GlassCard>
  )
}

const styles = StyleSheet.create({
  card: { alignSelf: 'center', width: 220, gap: space.sm, padding: space.md },
  line: { alignItems: 'center', justifyContent: 'center', gap: space.xs },
  unseen: { opacity: 0 },
  // Under the button, whose width it takes, whatever it says.
  callout: { width: 160, marginHorizontal: -64, alignItems: 'center' },
  pill: { paddingHorizontal: space.sm, paddingVertical: 2, borderRadius: radius.full },
})
