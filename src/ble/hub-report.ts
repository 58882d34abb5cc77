import {
  parseInfoBoot,
  parseInfoDoor,
  parseInfoFwVersion,
  parseInfoNet,
  parseInfoUptime,
  parseInfoVersion,
} from '@/protocol/lock-protocol'
import { attachDoorFeed } from './door-feed'
import { tellDoor, tellFw } from './hub-listeners'
import { warmLinkTo } from './warm-link'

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
