import { accessHoursEn, accessHoursFa } from './dict-access-hours'
import { accountEn, accountFa } from './dict-account'
import { activityEn, activityFa } from './dict-activity'
import { deviceSetupEn, deviceSetupFa } from './dict-device-setup'
import { devicesEn, devicesFa } from './dict-devices'
import { doorAutoCloseEn, doorAutoCloseFa } from './dict-door-auto-close'
import { fwBackgroundEn, fwBackgroundFa } from './dict-fw-background'
import { homeEn, homeFa } from './dict-home'
import { installGuideEn, installGuideFa } from './dict-install-guide'
import { inviteFormEn, inviteFormFa } from './dict-invite-form'
import { keypadEn, keypadFa } from './dict-keypad'
import { legalEn, legalFa } from './dict-legal'
import { nfcTagEn, nfcTagFa } from './dict-nfc-tag'
import { parkingPairingEn, parkingPairingFa } from './dict-parking-pairing'
import { peopleEn, peopleFa } from './dict-people'
import { setupEn, setupFa } from './dict-setup'
import { shellEn, shellFa } from './dict-shell'
import { transmitterEn, transmitterFa } from './dict-transmitter'

export const en = {
  ...parkingPairingEn,
  ...deviceSetupEn,
  ...inviteFormEn,
  ...fwBackgroundEn,
  ...installGuideEn,
  ...keypadEn,
  ...doorAutoCloseEn,
  ...nfcTagEn,
  ...accessHoursEn,
  ...transmitterEn,
  ...shellEn,
  ...accountEn,
  ...legalEn,
  ...homeEn,
  ...activityEn,
  ...peopleEn,
  ...setupEn,
  ...devicesEn,
}

/** Every key of the catalogue. Keys that end in a number may be built from a value of a hub or a calendar. */
export type TextKey =
  | keyof typeof en
  | `hours.day.${number}`
  | `hours.dayShort.${number}`
  | `sensor.diag.${number}`
  | `style.leaves.${number}`
  | `wifi.state${number}`

export const fa: Record<keyof typeof en, string> = {
  ...parkingPairingFa,
  ...deviceSetupFa,
  ...inviteFormFa,
  ...fwBackgroundFa,
  ...installGuideFa,
  ...keypadFa,
  ...doorAutoCloseFa,
  ...nfcTagFa,
  ...accessHoursFa,
  ...transmitterFa,
  ...shellFa,
  ...accountFa,
  ...legalFa,
  ...homeFa,
  ...activityFa,
  ...peopleFa,
  ...setupFa,
  ...devicesFa,
}

/** Whether a key that was built from a code of the server or a hub has a text. */
export const isTextKey = (key: string): key is TextKey => Object.hasOwn(en, key)
