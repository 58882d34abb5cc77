import type { tr } from '@/i18n/lookup'
import { doorChannel, remoteLetter } from '@/model/doors/door-channel'
import type { Endpoint } from '@/model/records/endpoint'

/** How the hub opens the door. */
export const doorLine = (t: typeof tr, door: Pick<Endpoint, 'kind' | 'action'>): string =>
  doorChannel(door) === 'remote'
    ? t('setup.remoteButton', { letter: remoteLetter(door.action) })
    : t('setup.wired')
