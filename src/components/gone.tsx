import type { Href } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { useLeave } from '@/navigation/leave'

/** Stands in place of a page that looks after a hub, once that hub is gone: leads to the page before. */
export const GoneFromDevice = () => <Gone />

/** Stands in place of a page that sets a hub up, once that hub is gone: leads home. */
export const GoneToHome = () => <Gone next="/(app)/(tabs)" />

function Gone({ next }: { next?: Href }) {
  const leave = useLeave()
  const go = useEffectEvent(() => leave(next))
  useEffect(() => go(), [])
  return null
}
