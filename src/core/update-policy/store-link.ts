import { config, facts, systemPages } from '@/platform'

/** Where the app can be had without a store. */
export const MANUAL_DOWNLOAD_URL = config.downloadUrl

const hostOf = (url: string) => /^https?:\/\/(?:www\.)?([^/?#]+)/i.exec(url)?.[1]?.toLowerCase()

const storeHost = hostOf(config.appStoreUrl)

/** Whether a link leads to the store that the app is published in. */
export const isBazaarUrl = (url: string) => storeHost !== undefined && hostOf(url) === storeHost

/** The link that opens the store app's install sheet for an app's page on the web. */
export function bazaarSheetUrl(url: string): string | undefined {
  const id = /^https?:\/\/[^/]+\/app\/(?:\?id=)?([a-z]\w*(?:\.\w+)+)/i.exec(url)?.[1]
  return id && config.appStoreSheetUrl && isBazaarUrl(url) ? config.appStoreSheetUrl + id : undefined
}

/** Rejects when the phone can't open the link. */
export async function openUpdateUrl(url: string, platform: string = facts.platform): Promise<void> {
  const sheet = platform === 'android' ? bazaarSheetUrl(url) : undefined
  // The store app may be missing; its web page still helps.
  if (sheet) return systemPages.openUrl(sheet).catch(() => systemPages.openUrl(url))
  return systemPages.openUrl(url)
}
