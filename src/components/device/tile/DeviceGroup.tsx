import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { isTextLarge } from '@/ui/large-text'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { useTheme } from '@/ui/theme'
import { ButtonDials, CarDials } from '../controls/dials'
import { HoldPill } from '../controls/hold-pill'
import { useDialCaption } from '../controls/tap-hint'
import { ArrangeGroupCard, DragHandle } from '../grid/arrange-bar'
import { ArtWell } from '../well/art-well'
import { StateLine } from '../well/state-line'
import { bodyRole } from './body-role'
import { MoreButton } from './more-button'
import { closes, toggleLabel } from './tile-control'
import type { TileModel } from './tile-model'
import type { ArrangedTileProps, HoldHandlers, TileHandlers } from './tile-props'
import { useGlassEndpoint } from './use-glass-endpoint'

/** An endpoint as its list has it. */
export interface GroupRow {
  endpoint: Endpoint
  module: Module
  lastUsedAt?: number | null
}

interface DeviceGroupCardProps {
  title: string
  rows: GroupRow[]
  /** The same function each time, or all rows are drawn anew. */
  handlersFor(row: GroupRow): TileHandlers
}

/** The doors of one kind, where a house has many. */
export const DeviceGroupCard = memo(function DeviceGroupCard({
  title,
  rows,
  handlersFor,
}: DeviceGroupCardProps) {
  return (
    <ArrangeGroupCard title={title} count={rows.length}>
      {rows.map((row, at) => (
        <BoundRow key={row.endpoint.id} {...row} handlersFor={handlersFor} last={at === rows.length - 1} />
      ))}
    </ArrangeGroupCard>
  )
})

type BoundRowProps = GroupRow & Pick<DeviceGroupCardProps, 'handlersFor'> & { last: boolean }

/** Gets its handlers by itself, so that news for one row leaves the others alone. */
const BoundRow = memo(function BoundRow({ endpoint, module, lastUsedAt, handlersFor, last }: BoundRowProps) {
  const row = { endpoint, module, lastUsedAt }
  return <DeviceGroupRow {...row} {...handlersFor(row)} last={last} />
})

interface DeviceGroupRowProps extends ArrangedTileProps {
  /** No line under it. */
  last?: boolean
}

/** One door of a list. */
export const DeviceGroupRow = memo(function DeviceGroupRow(props: DeviceGroupRowProps) {
  return <Row key={props.endpoint.id} {...props} />
})

/** Where many buttons would leave less to picture and name, or letters are large, the control stands below them. */
const ROOM_FOR_NAME = 140

function Row({
  endpoint,
  module,
  lastUsedAt,
  arranging = false,
  last = false,
  onPress,
  onLongPress,
  ...holds
}: DeviceGroupRowProps) {
  const { c, g } = useTheme()
  const flexDirection = useRowDir()
  const chevrons = useChevrons()
  const v = useGlassEndpoint(endpoint, module, lastUsedAt)
  const { news, showHint } = useDialCaption(v, endpoint.kind)
  const hasLargeLetters = isTextLarge()
  const hasControl = v.openable && !module.needsSetup && !arranging
  const least = hasLargeLetters ? '100%' : v.buttons.length > 2 ? ROOM_FOR_NAME : 0
  return (
    <MirroredRow
      style={[styles.inLine, styles.row, !last && { borderBottomWidth: 1, borderBottomColor: g.border }]}
    >
      {arranging && <DragHandle />}
      <View style={{ flexGrow: 1, flexShrink: 1, flexBasis: 0, minWidth: hasControl ? least : 0 }}>
        <PressableScale
          role={bodyRole(endpoint)}
          aria-label={v.spoken}
          onPress={onPress}
          onLongPress={onLongPress}
          style={[styles.inLine, { flexDirection }]}
        >
          <ArtWell
            source={v.art}
            drawn={v.drawn}
            glyph={v.glyph}
            width={44}
            height={44}
            radius={12}
            pad={5}
          />
          <View style={{ flex: 1 }}>
            <AppText weight="bold" numberOfLines={2} style={{ fontSize: 15 }}>
              {v.label}
            </AppText>
            {!arranging && (news ? <News>{news}</News> : <StateLine v={v} size={11.5} align="stretch" />)}
          </View>
        </PressableScale>
      </View>
      {hasControl && (
        <MirroredRow style={[styles.inLine, { flexShrink: 1 }]}>
          <RowControl {...holds} v={v} endpoint={endpoint} onTap={showHint} />
          <MoreButton label={v.label} onPress={onPress} />
        </MirroredRow>
      )}
      {!hasControl && !arranging && (
        <PressableScale onPress={onPress} hitSlop={8} focusable={false} aria-hidden>
          <Icon name={chevrons.forward} size={18} color={c.textFaint} />
        </PressableScale>
      )}
    </MirroredRow>
  )
}

/** Takes the place of the state for as long as a hold or a tap lasts. */
function News({ children }: { children: string }) {
  const { c } = useTheme()
  return (
    <View style={{ minHeight: 19.5, justifyContent: 'center' }}>
      <AppText
        variant="caption"
        weight="semi"
        color={c.accent}
        aria-live="polite"
        numberOfLines={2}
        style={{ fontSize: 11.5, lineHeight: 15.5 }}
      >
        {children}
      </AppText>
    </View>
  )
}

interface RowControlProps extends HoldHandlers {
  v: TileModel
  endpoint: Endpoint
  onTap(): void
}

function RowControl({ v, endpoint, onTap, ...holds }: RowControlProps) {
  const { t } = useT()
  if (endpoint.kind === 'car') return <CarDials v={v} size={44} gap={8} {...holds} onTap={onTap} />
  if (v.buttons.length > 0)
    return (
      <ButtonDials
        v={v}
        endpoint={endpoint}
        size={v.buttons.length > 3 ? 36 : 40}
        gap={6}
        captions={false}
        {...holds}
        onTap={onTap}
      />
    )
  return (
    <HoldPill
      tint={v.tint}
      busy={v.busy}
      disabled={!v.unlockable}
      successAt={v.successAt}
      actionLabel={toggleLabel(v) ?? t('lock.aria', { name: v.label })}
      opens={!closes(v)}
      onComplete={holds.onOpen}
      onHoldStart={holds.onHoldStart}
      onTap={onTap}
    />
  )
}

const styles = StyleSheet.create({
  inLine: { alignItems: 'center', columnGap: 12 },
  row: { flexWrap: 'wrap', justifyContent: 'flex-end', rowGap: 6, paddingVertical: 6 },
})
