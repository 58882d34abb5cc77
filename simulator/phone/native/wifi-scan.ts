import type { NativeModule } from '@/platform/contract'
import type { Phone } from '../device'

/** Tells which Wi-Fi networks are near. Without location Android tells nobody. */
export const wifiScan = (phone: Phone): NativeModule => {
  const mayTell = () => phone.now.locationOn && phone.now.granted.includes('fine-location')
  return {
    currentSsid: async () => (mayTell() ? phone.now.wifi : null),
    scanNetworks: () =>
      phone.faults.around('networks', async () => (mayTell() ? ((await phone.port?.networks()) ?? []) : [])),
  }
}
