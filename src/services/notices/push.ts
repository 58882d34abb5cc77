import type { Href } from 'expo-router'
import { notificationsAPI } from '@/core/api/notifications'
import { lockPassed } from '@/core/session/app-lock'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { savedText } from '@/lib/saved-record'
import { singleFlight } from '@/lib/single-flight'
import { waitWithin } from '@/lib/wait-within'
import { HOME } from '@/navigation/home'
import { openRoute } from '@/navigation/open-route'
import {
  facts,
  type Notice,
  type NoticePresentation,
  notices,
  permissions,
  type Unsubscribe,
} from '@/platform'
import { FW_NOTIF_KIND, isFwScreenOpen } from '@/settings/fw-screen-state'
import { ALL_NOTICES, useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { syncHouse } from '@/store/house-store'
import { NEAR_ACTION } from '../requests/unlock-requests'
import { ALARM_SHOW_MS, alarmFromPush, showAlarms } from './door-alarm'
import { createDefaultChannel, pushReaches } from './notices'

export const ALARM_CHANNEL = 'alarm'
/** Where its service is blocked, the phone may wait for a token without end. */
const TOKEN_WAIT_MS = 30_000
/** Many open the app for seconds only. A token that comes later serves the next time. */
const NEWER_TOKEN_WAIT_MS = 3000

type PushData = Record<string, unknown>

let token: string | undefined
/**
 * The phone's own, whoever is signed in. In some countries it takes a VPN to get one, through which the server may not
 * answer.
 */
const lastToken = savedText('push.token')
/** The sign-in whose notices the server can send here. */
let registeredIn: number | undefined

/** The token that this phone last registered. */
export const currentPushToken = () => token

/** The choices as the server takes them: what was never touched is wanted. */
export function pushPrefs(prefs: Record<string, boolean | undefined>): Record<string, boolean> {
  const chosen = Object.entries(prefs).filter((entry): entry is [string, boolean] => entry[1] !== undefined)
  return { ...ALL_NOTICES, ...Object.fromEntries(chosen) }
}

/** Asks for notices and tells the server where to send them; answers the push token when there is one. */
export async function registerForPush(): Promise<string | undefined> {
  // The phone takes its question for the app lock away as soon as it puts another one.
  if (useSettings.getState().appLock && !(await permissions.check('notifications'))) await lockPassed()
  return register(currentSession())
}

/** The question for the permission covers the app, whose return then asks for a registration too. */
const register = singleFlight(async (session: number): Promise<string | undefined> => {
  if (!facts.isPhysicalDevice) return undefined
  await createDefaultChannel()
  await notices.createChannel({
    id: ALARM_CHANNEL,
    name: 'هشدار در',
    importance: 'max',
    sound: 'alarm.wav',
    vibration: [0, 700, 400, 700, 400, 700],
    isPublic: true,
  })
  const isAllowed =
    (await permissions.check('notifications')) ||
    (await permissions.request(['notifications']))[0] === 'granted'
  if (!isAllowed) return undefined
  const last = await lastToken.read().catch(() => undefined)
  const coming = notices.pushToken()
  coming.then(lastToken.write).catch(() => {})
  const found = await waitWithin(coming, last ? NEWER_TOKEN_WAIT_MS : TOKEN_WAIT_MS).catch(() => undefined)
  const known = found?.completed ? found.value : last
  // The next account registers this phone for itself.
  if (!known || session !== currentSession()) return undefined
  token = known
  const prefs = pushPrefs(useSettings.getState().notifPrefs)
  await notificationsAPI.registerPush({ token, platform: 'android', prefs }).then(
    () => {
      registeredIn = session
      if (isRegistered()) pushReaches.write('yes').catch(() => {})
    },
    () => {},
  )
  return token
})

/** Whether this run of the app has told the server where to send this phone's notices. */
const isRegistered = () => registeredIn === currentSession()

/** Whether the server knows where to send them. */
export const getsPushes = async () =>
  isRegistered() || (await pushReaches.read().catch(() => undefined)) !== undefined

/** Makes up for a registration that had no network or no permission: without it no alarm arrives. Asks nobody. */
export async function registerLate(): Promise<void> {
  if (isRegistered() || !(await permissions.check('notifications'))) return
  await registerForPush()
}

/** Whether the phone lets alarms through: the person may have switched them off alone. */
export async function alarmNotificationsOk(): Promise<boolean> {
  if (!(await permissions.check('notifications'))) return false
  return (await notices.channelImportance(ALARM_CHANNEL).catch(() => null)) !== 'none'
}

/** For when the server may have other choices than the phone: it gets all of them with the next `registerLate`. */
export function outdateRegistration() {
  registeredIn = undefined
  pushReaches.clear().catch(() => {})
}

const kindOf = ({ kind, type }: PushData) => kind ?? type

/** How a notice shows while the app is open. */
export const presentationFor = (data: PushData): NoticePresentation =>
  kindOf(data) === FW_NOTIF_KIND
    ? { banner: data.event !== 'progress', sound: false }
    : { banner: true, sound: true }

notices.setPresentation(({ data }) => presentationFor(data))

/** The page that a tapped notice leads to. */
export function pushRoute(data: PushData): Href | undefined {
  const { event, house_id, moduleId } = data
  const kind = kindOf(data)
  if (kind === 'alarm' || (kind === 'access' && event === 'revoked')) return HOME
  if (kind === FW_NOTIF_KIND)
    return typeof moduleId === 'string' && moduleId
      ? { pathname: '/(app)/firmware-update', params: { id: moduleId } }
      : undefined
  if (kind !== 'access' && kind !== 'invite') return undefined
  const house = house_id == null ? '' : String(house_id)
  return house ? { pathname: '/(app)/(tabs)/people', params: { house } } : '/(app)/(tabs)/people'
}

/**
 * The notice may have come for whoever was signed in before. It raises an alarm as soon as the app knows that the hub
 * belongs to this person.
 */
function showAlarmOf(data: PushData) {
  const alarm = alarmFromPush(data, serverNowMs())
  if (!alarm) return
  const session = currentSession()
  const isMine = () => useStore.getState().modules.some(({ deviceId }) => deviceId === alarm.deviceId)
  const end = () => {
    stop()
    clearTimeout(timer)
  }
  const look = () => {
    if (session !== currentSession()) return end()
    if (!isMine()) return
    end()
    void showAlarms(() => [alarm])
  }
  const stop = useStore.subscribe(look)
  const timer = setTimeout(end, ALARM_SHOW_MS)
  look()
}

function open({ data }: Notice) {
  const route = pushRoute(data)
  if (!route || (kindOf(data) === FW_NOTIF_KIND && isFwScreenOpen())) return
  openRoute(route)
  showAlarmOf(data)
}

/** Whether a notice tells of a change at the server. */
const isNews = ({ data }: Notice) => kindOf(data) !== FW_NOTIF_KIND && pushRoute(data) !== undefined

function hear(notice: Notice) {
  if (kindOf(notice.data) !== FW_NOTIF_KIND) showAlarmOf(notice.data)
  if (isNews(notice)) void useStore.getState().reloadAfterChange()
}

/** Also for somebody without a house: the notice may tell of one that they may enter. */
export const syncHouseOnNews = () => notices.onReceived(notice => void (isNews(notice) && syncHouse()))

const opened = new Set<string>()

/**
 * The phone tells of the tap on a push again whenever it makes the app's window anew. The notice of an update stays in
 * the list, and may be tapped more than once.
 */
function isNewTap({ id, data }: Notice): boolean {
  const isNew = kindOf(data) === FW_NOTIF_KIND || !opened.has(id)
  opened.add(id)
  return isNew
}

/** Leads from a tapped notice to its page, and lets notices that arrive act. */
export function registerPushRouting(): Unsubscribe {
  const stops = [
    notices.onTap(({ notice, action }) => action !== NEAR_ACTION && isNewTap(notice) && open(notice)),
    notices.onReceived(hear),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
