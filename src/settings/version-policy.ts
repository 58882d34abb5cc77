export interface VersionPair {
  version: string
  build: string
}

/** What the server says of the app's versions, as sent. */
export interface VersionPolicy {
  /** The oldest native build that may still be used. */
  min?: VersionPair
  latest?: VersionPair
  android_url?: string
  ios_url?: string
  notes?: string
}
