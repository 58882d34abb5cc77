import type { BleDevice } from '@/platform'
import {
  parseInfoBoot,
  parseInfoDoor,
  parseInfoFwVersion,
  parseInfoNet,
  parseInfoUptime,
  parseInfoVersion,
} from '@/protocol/info-text'
import { readInfoText } from '../connect/gatt-steps'
import { attachDoorFeed } from './door-feed'
import { tellDoor, tellFw } from './hub-listeners'
import { warmLinkOver, warmLinkTo } from './warm-link'

/** Reads the info text anew; the warm link keeps a copy for its next user. */
export async function refreshInfo(device: BleDevice): Promise<string> {
  const info = await readInfoText(device)
  const link = warmLinkOver(device)
  if (link) link.infoText = info
  return info
}

/** Reads the info text anew and passes on what it tells. */
export async function readAndTellInfo(device: BleDevice, hubId: string): Promise<string> {
  const info = await refreshInfo(device)
  reportFw(hubId, info)
  return info
}

/** Passes on what an info text tells. `fresh` is false for a copy that was kept from an earlier read. */
export function reportFw(hubId: string, info: string, withAllowlistVersion = false, fresh = true): void {
  const firmware = parseInfoFwVersion(info)
  const version = withAllowlistVersion ? parseInfoVersion(info) : 0
  if (firmware > 0 || version > 0) {
    tellFw(
      hubId,
      firmware,
      version,
      parseInfoNet(info),
      info,
      parseInfoBoot(info),
      parseInfoUptime(info),
      fresh,
    )
  }
  if (!fresh) return
  const link = warmLinkTo(hubId)
  tellDoor(hubId, { open: parseInfoDoor(info) ?? null }, link !== undefined)
  if (link) attachDoorFeed(link)
}
