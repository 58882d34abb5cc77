import { client } from '../session/http-client'

/** Which notices the phone wants, by category. */
type Prefs = Record<string, boolean>

export const notificationsAPI = {
  registerPush: (body: { token: string; platform: string; prefs: Prefs }) =>
    client.post('/notifications/register/', body),
  updateNotifPrefs: (body: { prefs: Prefs; token?: string }) => client.patch('/notifications/prefs/', body),
}
