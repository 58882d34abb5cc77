import type { VersionPolicy } from '@/settings/version-policy'
import { client } from '../session/http-client'

export const appAPI = {
  getVersion: () => client.get<VersionPolicy>('/app/version', { _provesAccount: false }),
}
