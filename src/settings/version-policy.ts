export interface VersionPair {
  version: string
  build: string
}

/** What the server says of the app's versions, as sent. */
export interface VersionPolicy {
  /** The oldest native build that may still be used. */
  min?: VersionPair | null
  latest?: VersionPair | null
  android_url?: string | null
  ios_url?: string | null
  notes?: string | null
}
