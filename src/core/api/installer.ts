import { client } from '../session/http-client'

export interface InstallerUnlockAnswer {
  token: string
  /** Seconds. */
  expires_in?: number
}

export const installerAPI = {
  unlock: (pin: string) => client.post<InstallerUnlockAnswer>('/installer/unlock/', { pin }),
  verify: (token: string) => client.get('/installer/verify/', installerHeader(token)),
}

export const installerHeader = (token: string) => ({ headers: { 'X-Installer-Token': token } })
