import type { Href } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { HOME } from '@/navigation/home'
import { useLeave } from '@/navigation/leave'
import { useStore } from '@/store/device-store'
import { HubToCome } from './load/hub-to-come'

/** Stands in place of a page that looks after a hub, once that hub is gone: leads to the page before. */
export const GoneFromDevice = () => <Gone />

/** Stands in place of a page that sets a hub up, once that hub is gone: leads home. */
export const GoneToHome = () => <Gone next={HOME} />

function Gone({ next }: { next?: Href }) {
  const leave = useLeave()
  const go = useEffectEvent(() => leave(next))
  // A page that a link has opened with the app comes before the hubs.
  const isTold = useStore(state => state.hubsTold)
  useEffect(() => {
    if (isTold) go()
  }, [isTold])
  return isTold ? null : <HubToCome />
}
