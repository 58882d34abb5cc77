import { useRowDir } from '@/i18n/i18n'
import { Badge, BeaconGlyph, DoorGlyph, Dot, GlassCard, GlassScreen, LockGlyph, ReachBadge } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { MciIcon } from '@/ui/icon-subset'
import { WebNativeOnlyNote } from '@/ui/native-only'
import { LockCardSkeleton } from '@/ui/Skeleton'
import { space, useTheme } from '@/ui/theme'

export default function Marks() {
  const { c } = useTheme()
  const row = { flexDirection: useRowDir(), alignItems: 'center', gap: space.md } as const
  return (
    <GlassScreen tabBar contentStyle={{ gap: space.lg }}>
      <GlassCard style={[row, { padding: space.lg, flexWrap: 'wrap' }]}>
        <ReachBadge />
        <ReachBadge via="online" size={13} />
        <Badge label="1" />
        <Badge label="128" color={c.accent} />
        <Dot color={c.ok} size={10} />
        <BeaconGlyph size={28} color={c.accent} />
        <DoorGlyph size={24} color={c.text} />
        <DoorGlyph size={12} color={c.text} />
        <LockGlyph size={24} color={c.text} />
        <Icon name="lock-closed-outline" size={24} color={c.text} />
        <MciIcon name="wifi-strength-2-lock" size={24} color={c.text} />
      </GlassCard>
      <WebNativeOnlyNote />
      <LockCardSkeleton />
      <LockCardSkeleton />
    </GlassScreen>
  )
}
