import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import NetInfo from '@react-native-community/netinfo'
import * as ExpoHaptics from 'expo-haptics'
import * as IntentLauncher from 'expo-intent-launcher'
import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import * as SplashScreen from 'expo-splash-screen'
import * as SystemUI from 'expo-system-ui'
import { AccessibilityInfo, BackHandler, Linking, Share, Vibration } from 'react-native'
import type {
  BackButton,
  DisplaySettings,
  Haptics,
  KeepAwake,
  NativeSplash,
  NetworkState,
  ScreenReader,
  SystemPages,
} from '../contract'
import { asking } from './app-state'

const MINUTE_MS = 60_000

export const network: NetworkState = {
  fetch: async () => ({ connected: (await NetInfo.fetch()).isConnected }),
  subscribe: listener => NetInfo.addEventListener(state => listener({ connected: state.isConnected })),
}

const impacts = {
  light: ExpoHaptics.ImpactFeedbackStyle.Light,
  medium: ExpoHaptics.ImpactFeedbackStyle.Medium,
  heavy: ExpoHaptics.ImpactFeedbackStyle.Heavy,
}

const notices = {
  success: ExpoHaptics.NotificationFeedbackType.Success,
  warning: ExpoHaptics.NotificationFeedbackType.Warning,
  error: ExpoHaptics.NotificationFeedbackType.Error,
}

// A phone without a vibrator rejects; nobody can act on that.
const ignore = () => {}

export const haptics: Haptics = {
  impact: strength => void ExpoHaptics.impactAsync(impacts[strength]).catch(ignore),
  notify: kind => void ExpoHaptics.notificationAsync(notices[kind]).catch(ignore),
  selection: () => void ExpoHaptics.selectionAsync().catch(ignore),
  vibrate(pattern) {
    Vibration.vibrate(pattern, true)
    return () => Vibration.cancel()
  },
}

export const keepAwake: KeepAwake = {
  activate: activateKeepAwakeAsync,
  deactivate: deactivateKeepAwake,
}

export const systemPages: SystemPages = {
  startLink: async () => (await Linking.getInitialURL()) ?? null,
  openUrl: async url => void (await Linking.openURL(url)),
  openAppSettings: () => Linking.openSettings(),
  sendIntent: async (action, options) =>
    void (await asking(IntentLauncher.startActivityAsync(action, options))),
  share: async message => void (await Share.share({ message })),
  pickTime: (minutes, { done, cancel }) =>
    new Promise((resolve, reject) =>
      DateTimePickerAndroid.open({
        mode: 'time',
        is24Hour: true,
        // In the phone's zone the clock and the app can be an hour apart, such as in Turkey, whose zone has changed.
        timeZoneName: 'GMT',
        value: new Date(minutes * MINUTE_MS),
        positiveButton: { label: done },
        negativeButton: { label: cancel },
        onValueChange: (_, time) => resolve(time.getTime() / MINUTE_MS),
        onDismiss: () => resolve(null),
        onError: reject,
      }),
    ),
}

export const nativeSplash: NativeSplash = {
  hold() {
    // The app's own splash goes on from the same picture.
    SplashScreen.setOptions({ duration: 0, fade: false })
    SplashScreen.preventAutoHideAsync().catch(ignore)
  },
  hide: () => SplashScreen.hide(),
}

let motionReduced = false
let transparencyReduced = false
const displayListeners = new Set<() => void>()

function watchDisplay() {
  const tell = () => {
    for (const listener of displayListeners) listener()
  }
  const setMotion = (on: boolean) => {
    motionReduced = on
    tell()
  }
  const setTransparency = (on: boolean) => {
    transparencyReduced = on
    tell()
  }
  AccessibilityInfo.isReduceMotionEnabled().then(setMotion, ignore)
  AccessibilityInfo.isReduceTransparencyEnabled().then(setTransparency, ignore)
  AccessibilityInfo.addEventListener('reduceMotionChanged', setMotion)
  AccessibilityInfo.addEventListener('reduceTransparencyChanged', setTransparency)
}

watchDisplay()

export const display: DisplaySettings = {
  reduceMotion: () => motionReduced,
  reduceTransparency: () => transparencyReduced,
  subscribe(listener) {
    displayListeners.add(listener)
    return () => displayListeners.delete(listener)
  },
  setBackgroundColor: color => void SystemUI.setBackgroundColorAsync(color).catch(ignore),
}

export const screenReader: ScreenReader = {
  moveTo: view => AccessibilityInfo.sendAccessibilityEvent(view, 'focus'),
  say: text => AccessibilityInfo.announceForAccessibility(text),
}

export const backButton: BackButton = {
  subscribe(listener) {
    const subscription = BackHandler.addEventListener('hardwareBackPress', listener)
    return () => subscription.remove()
  },
}
