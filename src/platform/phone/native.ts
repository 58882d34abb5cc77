import { requireOptionalNativeModule } from 'expo'
import * as LocalAuthentication from 'expo-local-authentication'
import { NativeModules } from 'react-native'
import type { CredentialPrompt, NativeModule, NativeModuleName, SecureKeys, SmsReader } from '../contract'
import { asking } from './app-state'

/** React Native doesn't know the modules that are written for Expo. */
const moduleNamed = (name: string) => NativeModules[name] ?? requireOptionalNativeModule(name)

export const nativeModule = (name: NativeModuleName): NativeModule | null => moduleNamed(name)

export const secureKeys: SecureKeys | null = moduleNamed('SecureKeys')

const sms = moduleNamed('SmsReader')

export const smsReader: SmsReader | null = sms && {
  // The app doesn't wait for it, so the native part may answer at once instead of with a promise.
  requestPhoneNumber: async () => sms.requestPhoneNumber(),
  subscribe(listener) {
    const subscription = sms.addListener('onMessage', listener)
    return () => subscription.remove()
  },
}

const levels = ['none', 'secret', 'biometric', 'biometric'] as const

export const credentials: CredentialPrompt = {
  enrolledLevel: async () => levels[await LocalAuthentication.getEnrolledLevelAsync()] ?? 'none',
  async authenticate({ prompt, cancelLabel }) {
    // One that was lost while the person left the app would turn down all that follow.
    await LocalAuthentication.cancelAuthenticate()
    const answer = await asking(LocalAuthentication.authenticateAsync({ promptMessage: prompt, cancelLabel }))
    return answer.success ? { success: true } : { success: false, error: answer.error }
  },
}
