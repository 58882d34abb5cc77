import { worldTime } from '../clock.ts'
import { withinHours } from '../tables.ts'
import { isActive, openDevice } from './access.ts'
import type { Account } from './accounts.ts'
import { forbidden, Refusal, readBody } from './answers.ts'
import { type Arming, NOT_ARMED, nextChanges, outsideWatch } from './arming.ts'
import type { Device } from './devices.ts'
import { commandThatMoved, doorOf } from './doors.ts'
import { type Event, logEvent } from './events.ts'
import { readRanges } from './hours.ts'
import type { Server } from './index.ts'
import { notify } from './push.ts'
import type { App } from './subject.ts'

export const records = () => ({
  /** By device id. */
  arming: new Map<number, Arming>(),
})

export function requests(app: App, server: Server) {
  app.post('/devices/:device/door-arm/', async c => {
    const { account } = c.var
    const device = watchedDevice(server, account, c.req.param('device'))
    const armed = (await readBody(c)).armed === true
    const obstacle = armed && obstacleOf(server, device)
    if (obstacle) throw new Refusal(409, { detail: obstacle })
    const { hours } = server.records.arming.get(device.id) ?? NOT_ARMED
    const isTime = withinHours(hours, worldTime())
    const offUntil = !armed && isTime ? nextChanges(hours, worldTime()).start : null
    // Switched on again within its hours, it goes off with them.
    change(server, account, device, { armed, bySchedule: armed && isTime, offUntil })
    return c.json({ door: doorOf(server, device) })
  })

  app.post('/devices/:device/door-arm-hours/', async c => {
    const device = watchedDevice(server, c.var.account, c.req.param('device'))
    const hours = readRanges((await readBody(c)).hours)
    change(server, c.var.account, device, { hours, offUntil: null })
    log(server, c.var.account, device, { changed: { arm_hours: hours } })
    catchUp(server)
    return c.json({ door: doorOf(server, device) })
  })

  server.doorMoved.subscribe(({ device, open }) => {
    const { armed } = server.records.arming.get(device.id) ?? NOT_ARMED
    // The app promises that opening with it never raises the alarm outside somebody's hours.
    const isWatched = outsideWatch(device, worldTime()).now && !commandThatMoved(server, device)
    if (open && (armed || isWatched)) raiseAlarm(server, device)
  })
}

/** The hub in a path, for somebody who may use the door that its sensor watches. */
function watchedDevice(server: Server, account: Account, id: string) {
  const { device, grant } = openDevice(server, account, id)
  const door = device.endpoints.find(({ id }) => id === device.sensor_endpoint)
  if (!(door?.action ? grant.can_control_garage : grant.can_control_door)) throw forbidden()
  return device
}

/** Alarms go on and off with their hours; a door that stands open then is armed once it has closed. */
export function catchUp(server: Server) {
  const now = worldTime()
  for (const device of server.records.devices) {
    const arming = server.records.arming.get(device.id)
    if (!arming || (arming.hours.length === 0 && !arming.bySchedule)) continue
    if (arming.offUntil !== null && arming.offUntil <= now) arming.offUntil = null
    const isTime = withinHours(arming.hours, now)
    if (arming.armed && arming.bySchedule && !isTime)
      change(server, null, device, { armed: false, bySchedule: false })
    if (!arming.armed && isTime && arming.offUntil === null && !obstacleOf(server, device))
      change(server, null, device, { armed: true, bySchedule: true })
  }
}

function obstacleOf(server: Server, device: Device) {
  const row = server.records.doors.get(device.id)
  if (!row) return 'no_sensor'
  if (!server.hubs.get(device.device_id)?.isOnline) return 'lock_offline'
  if (row.open === null) return 'door_unknown'
  return row.open ? 'door_open' : undefined
}

function change(server: Server, actor: Account | null, device: Device, change: Partial<Arming>) {
  const before = server.records.arming.get(device.id) ?? NOT_ARMED
  server.records.arming.set(device.id, { ...before, ...change })
  if (change.armed === undefined || change.armed === before.armed) return
  const changed = { door_armed: [before.armed, change.armed] }
  log(server, actor, device, { changed, ...(!actor && { by: 'schedule' }) })
}

const log = (server: Server, actor: Account | null, device: Device, event_data: Event['event_data']) =>
  logEvent(server, actor, {
    event_type: 'settings_changed',
    event_data,
    device: device.id,
    endpoint: device.sensor_endpoint,
  })

/** Everybody who may use the hub now hears of it, no former guest. */
function raiseAlarm(server: Server, device: Device) {
  const alarmAt = worldTime()
  change(server, null, device, { alarmAt })
  const door = device.endpoints.find(({ id }) => id === device.sensor_endpoint)?.label || device.name
  notify(
    server,
    device.grants.filter(grant => isActive(grant, alarmAt)).map(({ account }) => account),
    'alarm',
    {
      title: 'Door alarm',
      body: `${door} opened.`,
      data: {
        kind: 'alarm',
        event: 'open',
        deviceId: device.id,
        door,
        alarmAt: new Date(alarmAt).toISOString(),
      },
    },
  )
}
