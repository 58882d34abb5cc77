import { can } from './firmware.ts'

/** What a hub knows of its door. */
export interface Door {
  /** Null while the hub can't tell. */
  open: boolean | null
  /** A door sensor belongs to the hub. */
  paired: boolean
  /** The hub hears a sensor that belongs to no hub. */
  candidate: boolean
  /** A release waits until the sensor has confirmed it. */
  releasing: boolean
  batteryMv: number
  sensorFirmware: number
}

/** 0 not set up, 1 joining Wi-Fi, 2 without the server, 3 connected, 4 Wi-Fi off after power dips. */
export type Network = 0 | 1 | 2 | 3 | 4

export interface Status {
  firmware: number
  listVersion: number
  listFormat: number
  keys: number
  boots: number
  commands: number
  lastVerdict: number
  uptimeSeconds: number
  door: Door
  network: Network
  hoursVersion: number
  clockSet: boolean
  /** Bit n−1: remote button n holds a learned code. */
  radioButtons: number
}

/** Fields by letter. The list's version stands first: a reader passes over it at the end of the text. */
export function infoText(status: Status): Uint8Array {
  const { firmware, door } = status
  const fields: [letter: string, value: string | number, isKnown: boolean][] = [
    ['v', status.listVersion, true],
    ['f', firmware, can(firmware, 'verdicts')],
    ['a', status.listFormat, can(firmware, 'list 3')],
    ['b', status.boots, can(firmware, 'door value')],
    ['j', status.commands, can(firmware, 'door value')],
    ['t', `${status.hoursVersion}.${Number(status.clockSet)}`, can(firmware, 'hours')],
    ['d', Number(door.open), can(firmware, 'door value') && door.open !== null],
    ['w', status.network, can(firmware, 'network')],
    ['q', status.radioButtons, can(firmware, 'radio buttons')],
    ['u', status.uptimeSeconds, can(firmware, 'verdicts')],
    ['n', status.keys, true],
  ]
  const known = fields.filter(([, , isKnown]) => isKnown)
  return new TextEncoder().encode(known.map(([letter, value]) => `|${letter}${value}`).join(''))
}

export function doorValue({ firmware, door, commands, lastVerdict }: Status): Uint8Array {
  const value = new Uint8Array(can(firmware, 'sensor statistics') ? 11 : 9)
  const view = new DataView(value.buffer)
  view.setUint8(0, door.open === null ? 2 : Number(door.open))
  view.setUint8(1, Number(door.paired) | (Number(door.candidate) << 1) | (Number(door.releasing) << 2))
  view.setUint16(2, door.paired ? door.batteryMv : 0)
  view.setUint32(4, commands)
  view.setUint8(8, lastVerdict)
  if (value.length > 9) view.setUint16(9, door.paired ? door.sensorFirmware : 0)
  return value
}
