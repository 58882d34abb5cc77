import Constants from 'expo-constants'
import * as Notifications from 'expo-notifications'
import type { Notice, NoticeImportance, NoticePresentation, Notices, NoticeTap } from '../contract'

const { AndroidImportance, AndroidNotificationVisibility } = Notifications

const importances: Record<NoticeImportance, Notifications.AndroidImportance> = {
  none: AndroidImportance.NONE,
  min: AndroidImportance.MIN,
  low: AndroidImportance.LOW,
  default: AndroidImportance.DEFAULT,
  high: AndroidImportance.HIGH,
  max: AndroidImportance.MAX,
}

const noticeOf = ({ date, request }: Notifications.Notification): Notice => ({
  id: request.identifier,
  title: request.content.title,
  body: request.content.body,
  data: request.content.data ?? {},
  at: date,
})

const tapOf = ({ notification, actionIdentifier }: Notifications.NotificationResponse): NoticeTap => ({
  notice: noticeOf(notification),
  action: actionIdentifier === Notifications.DEFAULT_ACTION_IDENTIFIER ? null : actionIdentifier,
})

/** Own notices that the system still has to show. One that is dismissed before may not appear afterwards. */
const onTheirWay = new Set<string>()

let presentation: (notice: Notice) => NoticePresentation = () => ({ banner: true, sound: true })

// In the foreground the system asks the app how to show each notice.
Notifications.setNotificationHandler({
  async handleNotification(notification) {
    const { identifier, trigger } = notification.request
    const isPush = trigger !== null && 'type' in trigger && trigger.type === 'push'
    const isWanted = onTheirWay.delete(identifier) || isPush
    const { banner, sound } = presentation(noticeOf(notification))
    return {
      shouldShowList: isWanted,
      shouldShowBanner: isWanted && banner,
      shouldPlaySound: isWanted && sound,
      shouldSetBadge: false,
    }
  },
})

let deviceToken: Notifications.DevicePushToken | undefined

/** Whoever asks for the device's token may wait for ever, and with them all who ask later. A new token is told anyway. */
const firstToken = new Promise<Notifications.DevicePushToken>(resolve =>
  Notifications.addPushTokenListener(token => {
    deviceToken = token
    resolve(token)
  }),
)

export const notices: Notices = {
  async pushToken() {
    const { pushProjectId } = Constants.expoConfig?.extra ?? {}
    const devicePushToken =
      deviceToken ?? (await Promise.race([Notifications.getDevicePushTokenAsync(), firstToken]))
    return (await Notifications.getExpoPushTokenAsync({ projectId: pushProjectId, devicePushToken })).data
  },
  async createChannel({ id, name, importance, sound, vibration, isPublic, showsBadge }) {
    await Notifications.setNotificationChannelAsync(id, {
      name,
      importance: importances[importance],
      // A key without a value would count as "none".
      ...(sound !== undefined && { sound }),
      ...(vibration && { vibrationPattern: vibration }),
      ...(isPublic && { lockscreenVisibility: AndroidNotificationVisibility.PUBLIC }),
      ...(showsBadge !== undefined && { showBadge: showsBadge }),
    })
  },
  async channelImportance(id) {
    const channel = await Notifications.getNotificationChannelAsync(id)
    if (!channel) return null
    const names = Object.keys(importances) as NoticeImportance[]
    return names.find(name => importances[name] === channel.importance) ?? 'default'
  },
  async post({ id, title, body, data, channel, isProgress = false }) {
    onTheirWay.add(id)
    const content = { title, body, data, sound: !isProgress, sticky: isProgress, autoDismiss: !isProgress }
    await Notifications.scheduleNotificationAsync({
      identifier: id,
      content,
      trigger: { channelId: channel },
    })
  },
  async dismiss(id) {
    onTheirWay.delete(id)
    await Notifications.dismissNotificationAsync(id)
  },
  listed: async () => (await Notifications.getPresentedNotificationsAsync()).map(noticeOf),
  setPresentation(rule) {
    presentation = rule
  },
  onReceived(listener) {
    const subscription = Notifications.addNotificationReceivedListener(notification =>
      listener(noticeOf(notification)),
    )
    return () => subscription.remove()
  },
  onTap(listener) {
    const tell = (response: Notifications.NotificationResponse) => {
      // The system remembers the last tap for a listener that is still to come.
      Notifications.clearLastNotificationResponse()
      listener(tapOf(response))
    }
    const subscription = Notifications.addNotificationResponseReceivedListener(tell)
    const earlier = Notifications.getLastNotificationResponse()
    if (earlier) tell(earlier)
    return () => subscription.remove()
  },
}
