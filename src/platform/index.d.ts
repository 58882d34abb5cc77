/**
 * The shape of `@/platform`. This file holds types only: the build resolves the name to one of the three targets,
 * and `simulator/targets.ts` makes the compiler check that each of them fulfils it.
 */
import type { ReactNode } from 'react'
import type * as c from './contract'

export type * from './contract'

export const facts: c.Facts
export const config: c.Config
export const httpAdapter: c.HttpAdapter

export const storage: c.TextStorage
/** Encrypted by the phone's key store. */
export const secureStorage: c.TextStorage

export const appState: c.AppStates
export const network: c.NetworkState | null
export const haptics: c.Haptics
export const keepAwake: c.KeepAwake
export const systemPages: c.SystemPages
export const nativeSplash: c.NativeSplash
export const display: c.DisplaySettings
export const backButton: c.BackButton
export const screenReader: c.ScreenReader
export function useInsets(): c.Insets
/** As large as its parent. */
export function WebPage(props: c.WebPageProps): ReactNode

export const ble: c.BleCentral
export const notices: c.Notices
export const permissions: c.Permissions
export const locationSwitch: c.LocationSwitch
/** Where the phone is, to some hundred metres; rejects when it can't tell or may not. */
export function currentPosition(): Promise<c.Position>
export const geofences: c.Geofences

export const secureKeys: c.SecureKeys | null
/** Looks an optional native module up by name. */
export function nativeModule(name: c.NativeModuleName): c.NativeModule | null
export const credentials: c.CredentialPrompt

export const updates: c.BundleUpdates
export const crashReporter: c.CrashReporter
export const smsReader: c.SmsReader | null
