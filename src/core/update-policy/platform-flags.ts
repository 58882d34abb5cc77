import { facts } from '@/platform'

export const IS_WEB = facts.IS_WEB

/** The web build signs with the browser's own keys. */
export const webCryptoAvailable = () => IS_WEB
