import { create } from 'zustand'
import { serverNowMs } from '@/core/session/server-clock'
import { savedStore, whenRestored } from '@/lib/saved-store'
import { parseTime } from '@/lib/time'
import type { ActivityRow } from '@/model/activity/activity'
import type { ServerDoor } from '@/model/door-state/door-observation'
import { hasDoorContact } from '@/model/door-state/door-position'
import { type ByHub, hubKey, type Module } from '@/model/records/module'
import { storage } from '@/platform'

/*
 * An armed door that opens raises one alarm, of which the phone hears twice: by a push and by the door's row. All times
 * here are the server's, since both are.
 */

export interface DoorAlarm {
  deviceId: number
  /** What the person calls the door; may be empty. */
  door: string
  at: number
}

/** By device id: the last alarm that was shown. */
type Seen = Record<string, number>

interface DoorAlarmState {
  /** What nobody has ended, the newest first and one of each door. */
  open: DoorAlarm[]
  /** The first of them, which is on the screen. */
  current: DoorAlarm | null
  seen: Seen
  /** What this run has raised, whether or not anybody could see it yet. */
  raised: Seen
  /** Answers whether the alarm is a new one. */
  show(alarm: DoorAlarm): boolean
  /** Somebody could see it. Until then it shows again when the app starts anew. */
  noteSeen(alarm: DoorAlarm): void
  /** Ends all alarms, or a certain one: a newer one may have taken its place on the screen unseen. */
  dismiss(alarm?: DoorAlarm): void
}

/** An alarm that is older says nothing about who is at the door now. */
export const ALARM_SHOW_MS = 120_000
export const ALARM_POLL_MS = 5000
const POLL_AGE_MS = 4500
const SAME_ALARM_MS = 5000

export function isNewAlarm(seen: Seen, deviceId: number, at: number, now: number): boolean {
  const last = seen[deviceId]
  // A time far ahead comes from a clock that was wrong then, and must not silence the door. Before the server's first
  // answer the wrong clock may be today's.
  return last === undefined || last - Math.max(now, at) > SAME_ALARM_MS || at - last > SAME_ALARM_MS
}

const withCurrent = (open: DoorAlarm[]) => ({ open, current: open[0] ?? null })

export const useDoorAlarm = create<DoorAlarmState>()(
  savedStore(
    (set, get) => ({
      ...withCurrent([]),
      seen: {},
      raised: {},
      show(alarm) {
        const known = { ...get().seen, ...get().raised }
        if (!isNewAlarm(known, alarm.deviceId, alarm.at, serverNowMs())) return false
        set(({ open, raised }) => {
          const others = open.filter(({ deviceId }) => deviceId !== alarm.deviceId)
          return {
            ...withCurrent([alarm, ...others].sort((a, b) => b.at - a.at)),
            raised: { ...raised, [alarm.deviceId]: alarm.at },
          }
        })
        return true
      },
      noteSeen: ({ deviceId, at }) => set(({ seen }) => ({ seen: { ...seen, [deviceId]: at } })),
      dismiss: ended => set(({ open }) => withCurrent(ended ? open.filter(alarm => alarm !== ended) : [])),
    }),
    { name: 'zemi-door-alarm', storage, partialize: ({ seen }) => ({ seen }) },
  ),
)

/** Shows the alarms that the phone hasn't shown yet, also in an earlier run. */
export async function showAlarms(alarms: () => DoorAlarm[]): Promise<void> {
  await whenRestored(useDoorAlarm)
  for (const alarm of alarms()) useDoorAlarm.getState().show(alarm)
}

export function alarmFromPush(data: Record<string, unknown>, now: number): DoorAlarm | undefined {
  const { kind = data.type, event, deviceId, door, alarmAt } = data
  const id = Number(deviceId)
  if (kind !== 'alarm' || (event !== 'open' && event !== 'forced')) return undefined
  if (!Number.isFinite(id) || id <= 0) return undefined
  const at = typeof alarmAt === 'string' ? parseTime(alarmAt) : undefined
  return { deviceId: id, door: typeof door === 'string' ? door : '', at: at ?? now }
}

export const alarmsFromServer = (
  doors: ByHub<ServerDoor>,
  modules: Module[],
  seen: Seen,
  now: number,
): DoorAlarm[] =>
  modules.flatMap(module => {
    const at = doors[hubKey(module)]?.alarmAt
    const isDue = at !== undefined && now - at <= ALARM_SHOW_MS && isNewAlarm(seen, module.deviceId, at, now)
    return isDue ? [{ deviceId: module.deviceId, door: sensorDoorName(module), at }] : []
  })

/** What the person calls the door that the hub's sensor watches; empty where they may use only others. */
export function sensorDoorName({ endpoints, hiddenKinds, name }: Module): string {
  const watched = endpoints.find(hasDoorContact)
  if (!watched && hiddenKinds.length > 0) return ''
  return (watched ?? endpoints[0])?.label || name
}

/** Somebody who may not use the door leaves its alarm alone, and an old alarm doesn't end the one that was armed since. */
export const mayTurnOff = (alarm: DoorAlarm, module: Module, activity: ActivityRow[]) =>
  sensorDoorName(module) !== '' &&
  !activity.some(
    ({ moduleId, settingsKind, at }) =>
      moduleId === module.id &&
      (settingsKind === 'armed' || settingsKind === 'armedBySchedule') &&
      // A door's row tells times by the second: the alarm may seem to be older than what has raised it.
      (parseTime(at) ?? 0) - alarm.at > SAME_ALARM_MS,
  )

/** Whether a door that may raise an alarm hasn't been looked at for a while. */
export const alarmPollDue = (doors: ByHub<ServerDoor>, lastPollAt: number | undefined, now: number) =>
  Object.values(doors).some(({ armed, outsideWatchNow }) => armed || outsideWatchNow) &&
  (lastPollAt === undefined || Math.abs(now - lastPollAt) >= POLL_AGE_MS)
