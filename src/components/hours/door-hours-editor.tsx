import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import {
  alarmOutsideApplies,
  followers,
  isSameAs,
  resolveDoor,
  sameAsChoices,
  setApart,
  setSameAs,
} from '@/model/access-hours/links'
import { formatRanges } from '@/model/access-hours/texts'
import type { AccessHours } from '@/model/access-hours/types'
import type { HoursDoor } from '@/model/people-rules/hours-doors'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { radius, space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { RangesEditor } from './ranges-editor'

interface DoorHoursEditorProps {
  /** The doors of one hub, in the order shown. */
  doors: HoursDoor[]
  value: AccessHours
  onChange(hours: AccessHours): void
  /** The door that may sound an alarm when it opens outside its hours. */
  alarmDoor?: string
  alarmOutside?: boolean
  /** Without it no alarm is offered. */
  onAlarmOutside?(on: boolean): void
}

/** Edits a person's hours on one hub: each door always, at hours of its own, or like another door. */
export function DoorHoursEditor({ doors, ...hours }: DoorHoursEditorProps) {
  const [expanded, setExpanded] = useState(doors.length === 1 ? doors[0]?.id : undefined)
  return (
    <View>
      {doors.map(door => (
        <DoorSection
          key={door.id}
          {...hours}
          door={door}
          doors={doors}
          expanded={door.id === expanded}
          onToggle={() => setExpanded(door.id === expanded ? undefined : door.id)}
        />
      ))}
    </View>
  )
}

interface DoorSectionProps extends DoorHoursEditorProps {
  door: HoursDoor
  expanded: boolean
  onToggle(): void
}

function DoorSection({
  door,
  doors,
  value,
  onChange,
  alarmDoor,
  alarmOutside = false,
  onAlarmOutside,
  expanded,
  onToggle,
}: DoorSectionProps) {
  const { dark, c } = useTheme()
  const { t, lang } = useT()
  const flexDirection = useRowDir()

  const ids = doors.map(({ id }) => id)
  const labelOf = (id: string) => doors.find(other => other.id === id)?.label
  const own = value[door.id]
  // A door can follow one that isn't shown here. Then its hours stand here as if they were its own.
  const source = isSameAs(own) ? labelOf(own.same_as) : undefined
  const ranges = resolveDoor(value, door.id)
  const followedBy = followers(value, door.id).flatMap(id => labelOf(id) ?? [])
  const hasAlarm = onAlarmOutside && door.id === alarmDoor && alarmOutsideApplies(value, door.id)

  // A chip at rest has no edge on white glass.
  const atRest = !dark && { backgroundColor: c.surface3 }
  const times = source === undefined ? formatRanges(ranges, lang) : t('hours.sameAs', { door: source })
  const summary = hasAlarm && alarmOutside ? `${times} · ${t('hours.alarmOutsideOn')}` : times
  return (
    <View>
      <Pressable
        role="button"
        aria-label={`${door.label} · ${summary}`}
        aria-expanded={expanded}
        onPress={onToggle}
        style={[styles.header, { flexDirection }]}
      >
        <View style={styles.titles}>
          {doors.length > 1 && (
            <AppText variant="label" weight="semi">
              {door.label}
            </AppText>
          )}
          <AppText variant="caption" color={source !== undefined || ranges.length > 0 ? c.accent : c.textDim}>
            {summary}
          </AppText>
        </View>
        <Icon name={expanded ? 'chevron-up' : 'chevron-down'} size={18} color={c.textDim} />
      </Pressable>

      {expanded && (
        <View style={styles.body}>
          {source !== undefined ? (
            <>
              <AppText variant="caption" color={c.textDim}>
                {t('hours.follows', { door: source })}
              </AppText>
              <Button
                title={t('hours.setApart')}
                variant="secondary"
                onPress={() => onChange(setApart(value, door.id))}
              />
            </>
          ) : (
            <>
              <MirroredRow style={styles.chips}>
                <Chip
                  label={t('hours.alwaysBtn')}
                  active={ranges.length === 0}
                  onPress={() => onChange({ ...value, [door.id]: [] })}
                  style={ranges.length > 0 && atRest}
                />
                {sameAsChoices(value, door.id, ids).map(other => (
                  <Chip
                    key={other}
                    label={t('hours.sameAs', { door: labelOf(other) ?? '' })}
                    onPress={() => onChange(setSameAs(value, door.id, other, ids))}
                    style={atRest}
                  />
                ))}
              </MirroredRow>
              <RangesEditor
                ranges={ranges}
                onChange={changed => onChange({ ...value, [door.id]: changed })}
              />
              {followedBy.length > 0 && (
                <AppText variant="caption" color={c.textDim}>
                  {t('hours.followedBy', { doors: followedBy.join(' · ') })}
                </AppText>
              )}
            </>
          )}
          {hasAlarm && <AlarmOutside on={alarmOutside} onChange={onAlarmOutside} />}
        </View>
      )}
    </View>
  )
}

function AlarmOutside({ on, onChange }: { on: boolean; onChange(on: boolean): void }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <GlassCard radius={radius.cardInner} style={styles.alarm}>
      <MirroredRow style={styles.alarmSwitch}>
        <AppText variant="label" weight="semi" importantForAccessibility="no" style={styles.titles}>
          {t('hours.alarmOutside')}
        </AppText>
        <Toggle aria-label={t('hours.alarmOutside')} value={on} onValueChange={onChange} />
      </MirroredRow>
      <AppText variant="caption" color={c.textDim}>
        {t('hours.alarmOutsideHint')}
      </AppText>
    </GlassCard>
  )
}

const styles = StyleSheet.create({
  header: { minHeight: 48, alignItems: 'center', gap: space.md, paddingVertical: space.sm },
  titles: { flex: 1 },
  body: { gap: space.md, paddingBottom: space.md },
  chips: { flexWrap: 'wrap', gap: space.sm },
  alarm: { padding: space.md, gap: space.sm },
  alarmSwitch: { alignItems: 'center', gap: space.md },
})
