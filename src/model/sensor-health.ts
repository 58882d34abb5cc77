/** What a hub's info text said about its door sensor. */
export interface SensorSighting {
  /** When the hub last heard the sensor; absent when it has not since it started. */
  heardAt?: number
  readAt: number
  /** Changes with each pairing. */
  epoch: number
  frames: number
}

export interface SensorHealth {
  lastHeardAt?: number
  checkedAt?: number
  silent: boolean
  source?: 'local' | 'server'
}
