import type { VersionPolicy } from '@/settings/version-policy'
import { client } from '../http-client'

export const appAPI = {
  getVersion: () => client.get<VersionPolicy>('/app/version'),
}
