import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { isRemoteGate } from './door-buttons'
import { isMainDoor } from './door-channel'

/** What may open for somebody who comes to the hub without a hold: its main door, its first gate, or none. */
export interface ArrivalDoors {
  main?: Endpoint
  gate?: Endpoint
}

export const arrivalDoors = ({ endpoints, myCanDoor, myCanGarage }: Module): ArrivalDoors => ({
  main: myCanDoor ? endpoints.find(isMainDoor) : undefined,
  gate: myCanGarage ? endpoints.find(isRemoteGate) : undefined,
})
