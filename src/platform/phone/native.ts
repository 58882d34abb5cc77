import * as LocalAuthentication from 'expo-local-authentication'
import { NativeModules } from 'react-native'
import type { CredentialPrompt, NativeModule, NativeModuleName, SecureKeys, SmsReader } from '../contract'
import { asking } from './app-state'

export const nativeModule = (name: NativeModuleName): NativeModule | null => NativeModules[name] ?? null

export const secureKeys: SecureKeys | null = NativeModules.SecureKeys ?? null

export const smsReader: SmsReader | null = NativeModules.SmsReader ?? null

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
