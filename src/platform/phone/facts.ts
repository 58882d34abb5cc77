import { requireOptionalNativeModule } from 'expo'
import * as Application from 'expo-application'
import Constants from 'expo-constants'
import * as Device from 'expo-device'
import { I18nManager } from 'react-native'
import type { Config, Facts } from '../contract'

export const facts: Facts = {
  IS_WEB: false,
  platform: 'android',
  applicationId: Application.applicationId ?? '',
  versionName: Application.nativeApplicationVersion,
  buildNumber: Application.nativeBuildVersion,
  osName: Device.osName,
  osVersion: Device.osVersion,
  apiLevel: Device.platformApiLevel ?? 0,
  model: Device.modelName,
  layoutIsRtl: I18nManager.isRTL,
  hasBlurView: requireOptionalNativeModule('ExpoBlur') !== null,
  isPhysicalDevice: Device.isDevice,
}

export const config = Constants.expoConfig?.extra as Config
