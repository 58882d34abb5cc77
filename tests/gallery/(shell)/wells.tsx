import { useState } from 'react'
import { View } from 'react-native'
import type { DrawnArt } from '@/components/device/art/DoorArt'
import { artFor } from '@/components/device/DeviceGlass'
import { ArtWell } from '@/components/device/well/art-well'
import { DoorExtras } from '@/components/device/well/door-extras'
import { StateLine, type TileState } from '@/components/device/well/state-line'
import { useRowDir, useT } from '@/i18n/i18n'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { testDoor, testHub } from '@/model/records/test-hub'
import { Chip, GlassCard, GlassScreen } from '@/ui/glass'
import type { IconName } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'

const hub = testHub({ endpoints: [testDoor(1, 'entrance', 0)] })
const [door] = hub.endpoints

const KINDS = ['entrance', 'parking', 'car', 'ac'] as const
const DRAWN: DrawnArt[] = [
  { kind: 'door', position: 'closed', dimmed: false },
  { kind: 'garage', position: 'open', dimmed: false },
  { kind: 'door', position: 'open', dimmed: false, style: { type: 'shutter' } },
  { kind: 'door', position: 'closed', dimmed: false, style: { type: 'swing', leaves: 2, opens: 'in' } },
]

/** The measures of the tiles, from the single door's card down to a row of a long list. */
const SIZES = [
  { width: 220, height: 190, radius: 22, pad: 16 },
  { width: 150, height: 128, radius: 16, pad: 12, padTop: 30 },
  { width: 150, height: 104, radius: 14, pad: 10, padTop: 34 },
  { width: 150, height: 80, radius: 14, pad: 10, padTop: 34 },
  { width: 44, height: 44, radius: 12, pad: 5 },
]

const READINGS: Record<string, DoorObservation> = {
  'door.closed': { paired: true, open: false, live: true },
  'door.open': { paired: true, open: true, live: true },
  'door.unknown': { paired: true, open: null, live: true },
  'door.checking': { paired: true, pending: true, live: true },
  'door.sensorFound': { candidate: true },
}

/** Pictures, drawings and words of the tiles, without a store. */
export default function Wells() {
  const { dark, c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const [reading, setReading] = useState('door.closed')
  const row = {
    flexDirection,
    flexWrap: 'wrap',
    gap: space.md,
    padding: space.md,
    justifyContent: 'center',
  } as const

  const quiet: TileState = {
    state: '',
    stateColor: c.textDim,
    checking: false,
    lastOpened: '',
    noticeText: '',
    endpointId: '12:34',
  }
  const open = { ...quiet, state: t('door.openSince', { time: '14:05' }), stateColor: c.warmInk }
  const LINES: TileState[] = [
    { ...quiet, reach: 'online' },
    { ...quiet, lastOpened: t('home.neverOpened') },
    { ...open, reach: 'near' },
    { ...quiet, state: t('door.checking'), checking: true, reach: 'online' },
    { ...open, reach: 'online', hold: { moduleId: '12', endpointId: 34, holding: false } },
    { ...quiet, reach: 'online', noticeKind: 'pending', noticeText: t('autoClose.card.pending') },
    { ...quiet, noticeKind: 'missed', noticeText: t('autoClose.card.stillOpen') },
  ]

  return (
    <GlassScreen contentStyle={{ gap: space.md }}>
      <GlassCard style={row}>
        {Object.keys(READINGS).map(key => (
          <Chip
            key={key}
            label={t(key as 'door.open')}
            active={key === reading}
            onPress={() => setReading(key)}
          />
        ))}
        {door && <DoorExtras module={hub} endpoint={door} door={READINGS[reading]} />}
      </GlassCard>
      <GlassCard style={[row, { gap: space.sm }]}>
        {LINES.map((v, at) => (
          <View key={JSON.stringify(v)} style={{ width: at < 4 ? '100%' : 140, alignItems: 'center' }}>
            <StateLine v={v} size={at % 2 ? 12 : 13} />
          </View>
        ))}
      </GlassCard>
      {SIZES.map(size => (
        <GlassCard key={size.height} style={row}>
          {KINDS.map(kind => (
            <ArtWell
              key={kind}
              {...size}
              source={artFor({ kind }, dark)}
              glyph={kind === 'entrance' ? ('home-outline' satisfies IconName) : undefined}
            />
          ))}
          {DRAWN.map(drawn => (
            <ArtWell
              key={JSON.stringify(drawn)}
              {...size}
              source={artFor({ kind: 'entrance' }, dark)}
              drawn={drawn}
            />
          ))}
        </GlassCard>
      ))}
    </GlassScreen>
  )
}
