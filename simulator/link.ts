import type { Advertisement, BleCharacteristic } from '@/platform/contract'
import type { ArrivingNotice } from './phone/notices.ts'
import type { Surroundings } from './phone/surroundings.ts'
import type { HeardNetwork } from './wifi.ts'

/**
 * What a world offers a phone that has joined it. Only plain data crosses, so the same calls also travel
 * over a socket (`socket-link.ts`). A connection goes by its number: a device that is connected again gets
 * another one.
 */
export interface WorldPort {
  setScanning(on: boolean): Promise<void>
  /** Waits for a device that is out of reach. */
  connect(address: string, mtu: number): Promise<{ link: number; name: string | null; mtu: number }>
  disconnect(link: number): Promise<void>
  discover(link: number): Promise<void>
  requestMtu(link: number, mtu: number): Promise<number>
  characteristics(link: number, service: string): Promise<BleCharacteristic[]>
  read(link: number, service: string, characteristic: string): Promise<string>
  write(
    link: number,
    service: string,
    characteristic: string,
    value: string,
    withResponse: boolean,
  ): Promise<void>
  setNotifying(link: number, service: string, characteristic: string, on: boolean): Promise<void>
  rssi(link: number): Promise<number>
  /** The Wi-Fi networks that the phone hears. */
  networks(): Promise<HeardNetwork[]>
  /** The phone leaves the world: its scan and its connections end. */
  leave(): Promise<void>
}

/** What a world tells a phone. */
export type WorldEvent =
  | { type: 'advertisement'; advertisement: Advertisement; services: string[] }
  | { type: 'value'; link: number; characteristic: string; value: string }
  | { type: 'disconnected'; link: number }
  | { type: 'sms'; text: string }
  /** Every phone hears of it; the one with this token takes it. */
  | { type: 'push'; token: string; notice: ArrivingNotice }
  | { type: 'surroundings'; change: Partial<Surroundings> }
  | { type: 'back' }

/** A world that a phone can join: one in this process, or the far end of a socket. */
export interface Joinable {
  join(tell: (event: WorldEvent) => void): WorldPort
  /** Answers the app's requests; none where they travel over HTTP. */
  server?: { fetch(request: Request): Promise<Response> }
}

/** An error with the codes that a phone's BLE stack gives. */
export class RadioError extends Error {
  override name = 'BleError'
  readonly errorCode: number
  readonly androidErrorCode = null
  readonly attErrorCode: number | null
  readonly reason = null

  constructor(errorCode: number, message: string, attErrorCode: number | null = null) {
    super(message)
    this.errorCode = errorCode
    this.attErrorCode = attErrorCode
  }
}
