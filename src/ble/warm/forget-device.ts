import { forgetDeviceId } from '../radio/device-addresses'
import { releaseWarm, warmLinkTo } from './warm-link'

/** Lets go of a hub that the user has removed. */
export function forgetDevice(hubId: string): void {
  if (warmLinkTo(hubId)) releaseWarm()
  forgetDeviceId(hubId)
}
