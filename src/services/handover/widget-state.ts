import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { type AppLang, isRtl } from '@/i18n/language'
import { type TextParams, translate } from '@/i18n/lookup'
import { MINUTE_MS, parseTime } from '@/lib/time'
import { type ActivityRow, isAdminRow } from '@/model/activity/activity'
import { activityEndpoint, isShowableDoorRow } from '@/model/activity/activity-feed'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { endpointPosition, endpointStateKey, POSITION_FRESH_MS } from '@/model/door-state/door-position'
import { pressWord } from '@/model/doors/door-buttons'
import { endpointCmd, opensWithoutApp } from '@/model/doors/gate-commands'
import { isReachable, type RssiSamples } from '@/model/doors/reachability'
import { endpointRecency, orderEndpoints, type TileRow } from '@/model/doors/tile-order'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import { isCloudOnline } from '@/model/records/heartbeat'
import { type House, modulesInHouse } from '@/model/records/house'
import { type ByHub, hubKey, type Module } from '@/model/records/module'

interface WidgetSources {
  modules: Module[]
  house: House | undefined
  houses: House[]
  deviceDoor: ByHub<DoorObservation>
  /** Newest first. */
  activity: ActivityRow[]
  quickOrder: string[]
  bleNearby: Record<string, number>
  bleRssi: RssiSamples
  /** Where the phone last saw each hub, by hub id in lower case. */
  deviceIds: Partial<Record<string, string>>
  lang: AppLang
  now: number
}

type Texts = (key: TextKey, params?: TextParams) => string

const MAX_ACTIVITY = 3

/** What the home-screen widgets show, and what they may open. */
export function buildWidgetState(sources: WidgetSources) {
  const { house, houses, lang } = sources
  const t: Texts = (key, params) => translate(lang, key, params)
  const modules = modulesInHouse(sources.modules, house?.id, houses)
  const doors = doorsOf(modules, sources, t)
  return {
    v: 1,
    rtl: isRtl(lang),
    house: { name: house?.name ?? t('house.title'), ...summary(doors, t) },
    doors,
    activity: activityOf(modules, sources, t),
    labels: {
      tap: t('widget.tap'),
      confirm: t('widget.confirm'),
      opening: t('widget.opening'),
      opened: t('widget.opened'),
      failed: t('widget.failed'),
      uncertain: t('unlockModal.unknownTitle'),
      busy: t('unlock.err.busy'),
      unknown: '',
      observed: t('widget.observed'),
      noDoor: t('widget.noDoor'),
      pick: t('widget.pick'),
      open: t('widget.open'),
      // The phone itself puts the number where "{n}" stands.
      ago: {
        now: t('widget.ago.now'),
        min: t('widget.ago.min'),
        hour: t('widget.ago.hour'),
        day: t('widget.ago.day'),
      },
    },
  }
}

type WidgetDoor = ReturnType<typeof widgetDoor>

function doorsOf(modules: Module[], sources: WidgetSources, t: Texts): WidgetDoor[] {
  const { activity, quickOrder, now } = sources
  const rows = modules.flatMap(module => module.endpoints.map(endpoint => ({ endpoint, module })))
  return orderEndpoints(rows, endpointRecency(activity, modules, now), quickOrder)
    .filter(isForWidgets)
    .map(row => widgetDoor(row, sources, t))
}

const isForWidgets = ({ endpoint, module }: TileRow) =>
  !module.needsSetup && opensWithoutApp(module, endpoint)

function widgetDoor({ endpoint, module }: TileRow, sources: WidgetSources, t: Texts) {
  const { deviceDoor, bleNearby, bleRssi, deviceIds, now } = sources
  const hub = hubKey(module)
  const reading = deviceDoor[hub] && { ...deviceDoor[hub], pending: false }
  const { position, observedAt } = endpointPosition(endpoint, reading, now, true)
  const stateKey = endpointStateKey(module, endpoint, reading, now, true)
  const isOnline = isCloudOnline(module.lastHeartbeat, now)
  return {
    key: endpoint.id,
    lockId: module.canonicalId,
    deviceId: deviceIds[hub] ?? null,
    kind: endpoint.kind,
    name: endpointDisplayLabel(endpoint),
    cmd: endpointCmd(module, endpoint),
    state: position,
    stateLabel: stateKey ? t(stateKey) : '',
    observedAt: observedAt ?? null,
    stateExpiresAt: position === 'unknown' ? 0 : (observedAt ?? 0) + POSITION_FRESH_MS,
    reach: isReachable(module, bleNearby[module.id], bleRssi[module.id]?.at, isOnline, now)
      ? t('status.reachable')
      : null,
  }
}

function summary(doors: WidgetDoor[], t: Texts) {
  const safe = doors.length > 0 && doors.every(({ state }) => state === 'closed')
  const [open, ...more] = doors.filter(({ state }) => state === 'open')
  if (!open) return { safe, line: safe ? t('home.allClosed') : '' }
  const line =
    more.length > 0
      ? t('home.somethingOpen.many', { n: more.length + 1 })
      : t('home.somethingOpen', { name: open.name })
  return { safe, line }
}

function activityOf(modules: Module[], { activity, deviceDoor, now }: WidgetSources, t: Texts) {
  return activity
    .flatMap(row => {
      const module = modules.find(({ id }) => id === row.moduleId)
      const isShown =
        module &&
        !isAdminRow(row) &&
        isShowableDoorRow(row, module, deviceDoor[hubKey(module)]?.paired === true)
      return isShown ? [{ row, module }] : []
    })
    .slice(0, MAX_ACTIVITY)
    .map(({ row, module }) => ({
      title: activityTitle(row, module, t),
      kind: activityEndpoint(row, module)?.kind ?? 'entrance',
      at: row.approx ? 0 : (parseTime(row.at) ?? now - row.minsAgo * MINUTE_MS),
    }))
}

function activityTitle(row: ActivityRow, module: Module, t: Texts): string {
  const endpoint = activityEndpoint(row, module)
  const name = endpoint?.label || module.name || t('activity.aDoor')
  if (row.method === 'keypad' && row.action === 'unlocked') return t('home.act.keypad', { name })
  if (row.button) return t('home.act.buttonPressed', { button: pressWord(row.button, endpoint, t), name })
  return t(row.action === 'unlocked' ? 'home.act.opened' : 'home.act.closed', { name })
}
