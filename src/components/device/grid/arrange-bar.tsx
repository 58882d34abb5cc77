import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { FadeInDown } from 'react-native-reanimated'
import { inDigits } from '@/i18n/digits'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, space, useTheme } from '@/ui/theme'

/** Above the tiles while they are arranged: how it goes, and the way out. */
export function ArrangeBar({ onDone }: { onDone(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  return (
    <Animated.View entering={FadeInDown.duration(260)} style={{ marginTop: space.lg }}>
      <MirroredRow
        as={GlassCard}
        style={[
          styles.bar,
          {
            borderRadius: radius.card,
            backgroundColor: c.accentSoft,
            borderWidth: 1,
            borderColor: c.accentBorder,
          },
        ]}
      >
        <PressableScale
          role="button"
          onPress={onDone}
          hitSlop={5}
          style={[
            styles.done,
            {
              backgroundColor: c.accent,
              boxShadow: `0px 4px 14px ${c.accentGlow}, inset 0px 1px 0px rgba(255,255,255,0.4)`,
            },
          ]}
        >
          <AppText variant="label" weight="bold" color={c.onAccent} center>
            {t('home.arrangeDone')}
          </AppText>
        </PressableScale>
        <View style={[styles.hint, { flexDirection }]}>
          <Icon name="reorder-three" size={18} color={c.textDim} />
          <AppText variant="caption" color={c.textDim} numberOfLines={2} style={{ flex: 1, fontSize: 12.5 }}>
            {t('home.arrangeHint')}
          </AppText>
        </View>
      </MirroredRow>
    </Animated.View>
  )
}

interface ArrangeGroupCardProps {
  title: string
  count: number
  children: ReactNode
}

/** Frames one group of rows while they are arranged. */
export function ArrangeGroupCard({ title, count, children }: ArrangeGroupCardProps) {
  const { c, g } = useTheme()
  const { lang } = useT()
  return (
    <GlassCard radius={radius.card} style={styles.group}>
      <MirroredRow style={styles.heading}>
        <AppText weight="bold" role="heading" style={{ fontSize: 15, flexShrink: 1 }}>
          {title}
        </AppText>
        <View style={[styles.count, { backgroundColor: g.btn, borderColor: g.border }]}>
          <AppText variant="caption" weight="bold" color={c.textDim} center style={styles.digits}>
            {inDigits(count, lang)}
          </AppText>
        </View>
      </MirroredRow>
      {children}
    </GlassCard>
  )
}

/** Shows that a tile can be dragged; the whole tile takes the drag. */
export function DragHandle({ size = 28, style }: { size?: number; style?: StyleProp<ViewStyle> }) {
  const theme = useTheme()
  return (
    <View
      aria-hidden
      style={[glassWell(theme, radius.full), styles.handle, { width: size, height: size }, style]}
    >
      <Icon name="reorder-three" size={Math.round(0.62 * size)} color={theme.c.textDim} />
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { alignItems: 'center', gap: space.md, paddingHorizontal: 12, paddingVertical: 10 },
  done: { minHeight: 34, paddingHorizontal: space.lg, borderRadius: radius.full, justifyContent: 'center' },
  hint: { flex: 1, minWidth: 0, gap: space.sm, alignItems: 'center' },
  group: { paddingHorizontal: 14, paddingVertical: 4 },
  heading: { alignItems: 'center', gap: space.sm, paddingTop: 10, paddingBottom: 2 },
  count: {
    minWidth: 22,
    minHeight: 22,
    paddingHorizontal: 7,
    borderRadius: radius.full,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  digits: { fontSize: 11.5, lineHeight: 15 },
  handle: { alignItems: 'center', justifyContent: 'center' },
})
