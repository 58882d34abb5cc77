/** The first firmware that has each ability. Firmware 0 is the legacy one, which names no number. */
const SINCE = {
  verdicts: 1,
  'list 2': 4,
  bursts: 5,
  'several links': 6,
  'door value': 13,
  network: 14,
  'packed updates': 17,
  'list 3': 20,
  'auxiliary relay': 23,
  'select strobe': 24,
  'car radio': 24,
  'sensor statistics': 25,
  'Wi-Fi attempts': 26,
  keypads: 27,
  hours: 37,
  'radio buttons': 38,
}

export type Ability = keyof typeof SINCE

export const can = (firmware: number, ability: Ability) => firmware >= SINCE[ability]
