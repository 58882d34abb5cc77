import { type SecureKeys, secureKeys } from '@/platform'

/** The phone's key store. An app without one can't open any door, so nothing here works around its absence. */
export function keyStore(): SecureKeys {
  if (!secureKeys) throw new Error('SecureKeys is not available in this build')
  return secureKeys
}
