/*
 * Draws one event of the activity list: an icon, the sentence from `eventLine`, and below it the
 * time and tags. The sentence is worked out when the row renders, while `EventTime` follows the
 * clock by itself, so a passing minute needn't redraw the row. `isFirst` and `isLast` round the
 * corners of the card that neighbouring rows form together.
 */
import { memo } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { inServerTime } from '@/core/session/server-clock'
import { hasRtlLetter, LRM, RLM } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { ActivityRow } from '@/model/activity/activity'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { DoorGlyph } from '@/ui/glyphs'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { useByMinute } from '@/ui/now-tick'
import { radius, space, useTheme } from '@/ui/theme'
import { eventLine, eventTime, type Reader } from './event-line'

interface EventRowProps {
  row: ActivityRow
  /**
   * An event whose hub isn't known is still drawn.
   */
  module: Module | undefined
  /**
   * `memo` compares by identity, so a render is spared only while this stays the same object.
   */
  reader: Reader
  isFirst: boolean
  isLast: boolean
}

/**
 * One event of the list. Its neighbours make up the card that it stands on. The list asks for all its rows again
 * whenever it has scrolled a little.
 */
export const EventRow = memo(function EventRow({ row, module, reader, isFirst, isLast }: EventRowProps) {
  const { c, g } = useTheme()
  const { isRTL } = useT()
  const { icon, subject, rest, tags } = eventLine(row, module, reader)
  // The direction of a paragraph follows its first strong letter, and that may belong to a name in
  // another script. In a right-to-left language the mark RLM therefore goes first, or "Reza" at
  // the start would turn the sentence around; otherwise LRM does the same for a name with
  // right-to-left letters.
  return (
    <MirroredRow
      accessible
      style={[styles.card, { backgroundColor: g.card }, isFirst && styles.first, isLast && styles.last]}
    >
      <View style={[styles.icon, { backgroundColor: c.accentSoft }]}>
        {icon === 'door' ? (
          <DoorGlyph size={18} color={c.accent} />
        ) : (
          <Icon name={icon} size={17} color={c.accent} />
        )}
      </View>
      <View style={[styles.texts, !isLast && { borderBottomWidth: 1, borderBottomColor: c.border }]}>
        {subject === undefined ? (
          <AppText variant="label">{rest}</AppText>
        ) : (
          <AppText variant="label">
            {isRTL ? RLM : hasRtlLetter(subject) && LRM}
            <AppText variant="label" weight="bold">
              {subject}
            </AppText>
            {rest}
          </AppText>
        )}
        <MirroredRow style={styles.facts}>
          <EventTime row={row} />
          {tags.map(tag => (
            <Tag key={tag} label={tag} />
          ))}
        </MirroredRow>
      </View>
    </MirroredRow>
  )
})

/**
 * Ages are counted in server time, so a device clock that is off doesn't shift them. When the day
 * changes, the text turns from an age into a date.
 */
function EventTime({ row, style }: { row: ActivityRow; style?: StyleProp<TextStyle> }) {
  const { c } = useTheme()
  const { lang } = useT()
  const time = useByMinute(now => eventTime(row, lang, inServerTime(now)))
  return (
    <AppText variant="caption" color={c.textDim} style={style}>
      {time}
    </AppText>
  )
}

/**
 * The label arrives already translated from `eventLine`.
 */
function Tag({ label, style }: { label: string; style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  return (
    <View style={[styles.tag, { backgroundColor: c.surface3 }, style]}>
      <AppText variant="caption" weight="semi" color={c.textDim} style={styles.tagText}>
        {label}
      </AppText>
    </View>
  )
}

/**
 * The vertical space sits on `texts` and as a margin on `icon`, not on `card`, so that the
 * dividing line closes the text column without running under the icon. `minWidth: 0` lets that
 * column become narrower than a long word in browsers.
 */
const styles = StyleSheet.create({
  card: { gap: space.md, paddingHorizontal: space.lg },
  first: { borderTopLeftRadius: radius.card, borderTopRightRadius: radius.card },
  last: { borderBottomLeftRadius: radius.card, borderBottomRightRadius: radius.card },
  icon: {
    width: 34,
    height: 34,
    marginTop: space.md,
    borderRadius: radius.chip,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0, gap: 3, paddingVertical: space.md },
  facts: { flexWrap: 'wrap', alignItems: 'center', gap: space.xs + 2 },
  tag: { paddingHorizontal: 7, borderRadius: radius.xs },
  tagText: { fontSize: 11 },
})
