import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { create } from 'zustand'
import {
  DeviceEnter,
  DeviceGroupCard,
  DeviceGroupRow,
  DeviceHero,
  DeviceTile,
  DeviceTileSmall,
} from '@/components/device/DeviceGlass'
import { ArrangeBar, ArrangeGroupCard, Sortable } from '@/components/device/grid/ArrangeGrid'
import type { GroupRow } from '@/components/device/tile/DeviceGroup'
import type { TileHandlers } from '@/components/device/tile/tile-props'
import { useRowDir, useT } from '@/i18n/i18n'
import { MINUTE_MS } from '@/lib/time'
import { KIND_LABEL } from '@/model/records/endpoint-labels'
import { hubKey } from '@/model/records/module'
import { testDoor, testHub } from '@/model/records/test-hub'
import { setFwUpdating } from '@/settings/fw-screen-state'
import { useStore } from '@/store/device-store'
import { Chip, GlassScreen } from '@/ui/glass'
import { useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

const online = { last_heartbeat: new Date(Date.now() + 60 * MINUTE_MS).toISOString() }
const auto_close = { available: true, eligible: true, enabled: true, key_on_lock: true, secs: 60 }
const buttons = [
  { action: 1, role: 'open' },
  { action: 2, role: 'stop' },
  { action: 3, role: 'close' },
]

/** Each hub has one door. The first ones fill the smaller homes. */
const DOORS = [
  { ...online, sensor_endpoint: 11, endpoints: [testDoor(11, 'entrance', 0)] },
  { ...online, sensor_endpoint: 21, endpoints: [testDoor(21, 'parking', 1)] },
  {
    ...online,
    sensor_endpoint: 31,
    endpoints: [
      testDoor(31, 'parking', 1, {
        label: 'Gate',
        buttons,
        auto_close,
        style: { type: 'sliding', side: 'left' },
      }),
    ],
  },
  { endpoints: [testDoor(41, 'car', 0)] },
  { ...online, endpoints: [testDoor(51, 'ac', 0)] },
  { endpoints: [testDoor(61, 'entrance', 0, { label: 'Sun shop', place: 'shop' })] },
  {
    ...online,
    endpoints: [
      testDoor(81, 'parking', 1, { label: 'Yard', buttons: [...buttons, { action: 4, role: 'lock' }] }),
    ],
  },
]

const modules = DOORS.map((sent, i) => testHub({ id: i + 1, device_id: `A0${i}`, ...sent }))
const OPEN = [false, true, true]

const at = Date.now() - 20 * MINUTE_MS
useStore.setState({
  modules,
  deviceDoor: Object.fromEntries(
    OPEN.map((open, i) => [
      hubKey(modules[i]!),
      { paired: true, open, live: true, observedAt: Date.now(), changedAt: at },
    ]),
  ),
})

/** Which handlers the tiles have called. */
const useCalls = create<{ calls: string[] }>(() => ({ calls: [] }))
const call = (name: string) => useCalls.setState(({ calls }) => ({ calls: [...calls, name] }))

/** The hub obeys a second later. */
function obey({ module, endpoint }: GroupRow, lock = false) {
  useStore.setState({ remoteBusy: { [module.id]: endpoint.id }, busyModuleIds: new Set([module.id]) })
  setTimeout(() => {
    const { actuatedAt } = useStore.getState()
    useStore.setState({
      remoteBusy: {},
      busyModuleIds: new Set(),
      actuatedAt: { ...actuatedAt, [endpoint.id]: { at: Date.now(), lock } },
    })
  }, 1000)
}

const handlersFor = (row: GroupRow): TileHandlers => ({
  onHoldStart: () => call('touch'),
  onOpen() {
    call('open')
    obey(row)
  },
  onLockHoldStart: () => call('touch'),
  onLock() {
    call('lock')
    obey(row, true)
  },
  onButtonHoldStart: () => call('touch'),
  onButton(button) {
    call(`button ${button}`)
    obey(row)
  },
  onPress: () => call('more'),
})

/** A home with the chosen doors: the fewer they are, the larger its tiles. */
export default function Tiles() {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const { doors } = useLocalSearchParams<{ doors?: string }>()
  const modules = useStore(state => state.modules)
  const calls = useCalls(state => state.calls)
  const [chosen, setChosen] = useState((doors ?? '1').split(','))
  const [arranging, setArranging] = useState(false)

  const all = modules.flatMap(module => module.endpoints.map(endpoint => ({ module, endpoint })))
  const rows = chosen.flatMap(id => all.filter(({ module }) => module.id === id))
  const toggle = (id: string) =>
    setChosen(chosen.includes(id) ? chosen.filter(other => other !== id) : [...chosen, id])
  const sortable = {
    keyOf: (row: GroupRow) => row.module.id,
    nameOf: (row: GroupRow) => row.endpoint.label,
    arranging,
    onLift: () => setArranging(true),
    onReorder(ids: string[]) {
      call('order')
      setChosen(ids)
    },
  }
  const Tile = rows.length === 2 ? DeviceTile : DeviceTileSmall
  const [only] = rows

  return (
    <GlassScreen contentStyle={{ gap: 12 }}>
      <View style={{ flexDirection, flexWrap: 'wrap', gap: 6 }}>
        {all.map(({ module, endpoint }) => (
          <Chip
            key={module.id}
            label={endpoint.label}
            active={chosen.includes(module.id)}
            onPress={() => toggle(module.id)}
          />
        ))}
        <Chip label="Update the first" onPress={() => setFwUpdating(chosen[0] ?? null)} />
        <Chip
          label="Next doors"
          onPress={() => setChosen(chosen.map(id => String((Number(id) % all.length) + 1)))}
        />
      </View>
      <AppText variant="caption" color={c.textDim}>{`Calls: ${calls.join(', ')}`}</AppText>
      {arranging && <ArrangeBar onDone={() => setArranging(false)} />}
      {rows.length === 1 && only && <DeviceHero {...only} {...handlersFor(only)} />}
      {rows.length > 1 && rows.length < 5 && (
        <Sortable
          {...sortable}
          items={rows}
          style={{ flexDirection, flexWrap: rows.length === 2 ? 'nowrap' : 'wrap', gap: 12 }}
          itemStyle={rows.length === 2 ? { flex: 1, minWidth: 0 } : { width: '48%', maxWidth: '48%' }}
          renderItem={(row, index) => (
            <DeviceEnter index={index} style={{ flexGrow: 1 }}>
              <Tile {...row} {...handlersFor(row)} arranging={arranging} />
            </DeviceEnter>
          )}
        />
      )}
      {rows.length > 4 &&
        KINDS.map(kind => {
          const group = rows.filter(({ endpoint }) => endpoint.kind === kind)
          const title = t(KIND_LABEL[kind])
          if (group.length === 0) return null
          if (!arranging)
            return <DeviceGroupCard key={kind} title={title} rows={group} handlersFor={handlersFor} />
          return (
            <ArrangeGroupCard key={kind} title={title} count={group.length}>
              <Sortable
                {...sortable}
                vertical
                items={group}
                renderItem={row => <DeviceGroupRow {...row} {...handlersFor(row)} arranging />}
              />
            </ArrangeGroupCard>
          )
        })}
    </GlassScreen>
  )
}

const KINDS = ['entrance', 'parking', 'car', 'ac'] as const
