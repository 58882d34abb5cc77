import { StyleSheet } from 'react-native'
import { Section } from '@/components/rows/section'
import { inServerTime } from '@/core/session/server-clock'
import { useT } from '@/i18n/lookup'
import { fmtAgoL } from '@/i18n/time-texts'
import { activityEndpoint } from '@/model/activity/activity-feed'
import { endpointDisplayLabel, moduleDisplayName } from '@/model/records/endpoint-labels'
import { minsAgoFromIso } from '@/model/records/heartbeat'
import type { Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { DoorGlyph } from '@/ui/glyphs'
import { MirroredRow } from '@/ui/mirrored-row'
import { useMinuteTick } from '@/ui/now-tick'
import { space, useTheme } from '@/ui/theme'

const SHOWN = 6

export function RecentUnlocks({ personId, modules }: { personId: string; modules: Module[] }) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const now = inServerTime(useMinuteTick())
  const activity = useStore(state => state.activity)
  const unlocks = activity
    .flatMap(row => {
      const isUnlock = row.kind !== 'admin' && !row.system && row.action === 'unlocked'
      const module = modules.find(({ id }) => id === row.moduleId)
      return isUnlock && module && row.userId === personId ? { row, module } : []
    })
    .slice(0, SHOWN)

  if (unlocks.length === 0) return null
  return (
    <Section title={t('user.recentActivity')}>
      <GlassCard style={styles.card}>
        {unlocks.map(({ row, module }) => {
          const door = activityEndpoint(row, module)
          return (
            <MirroredRow key={row.id} style={styles.row}>
              <DoorGlyph size={18} color={c.textDim} />
              <AppText variant="label" style={styles.door}>
                {door ? endpointDisplayLabel(door) : moduleDisplayName(module)}
              </AppText>
              <AppText variant="caption" color={c.textDim}>
                {fmtAgoL(row.at ? minsAgoFromIso(row.at, now) : row.minsAgo, lang)}
              </AppText>
            </MirroredRow>
          )
        })}
      </GlassCard>
    </Section>
  )
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: space.lg, paddingVertical: space.sm },
  row: { minHeight: 40, alignItems: 'center', gap: space.md },
  door: { flex: 1 },
})
