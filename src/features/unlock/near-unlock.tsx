import { useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'
import { facts } from '@/platform'
import { useStore } from '@/store/device-store'
import { WebNativeOnly } from '@/ui/native-only'
import { useLeaveForHome, useOutsideRequest } from './outside-request'

/** Where the notice of a near door leads. */
export const NearUnlock = facts.IS_WEB ? WebNativeOnly : NearUnlockScreen

/** Shows nothing: it asks for the door and is gone. */
function NearUnlockScreen() {
  const { id, link } = useLocalSearchParams<{ id?: string; link?: string }>()
  return <Request key={link} id={id} link={link} />
}

function Request({ id, link }: { id?: string; link?: string }) {
  const leave = useLeaveForHome()
  const isKnown = useStore(({ modules }) => modules.some(module => module.id === id))
  const isAsked = useOutsideRequest(isKnown ? id : undefined, link)
  const isDone = isAsked || !id
  // biome-ignore lint/correctness/useExhaustiveDependencies: leaving is the same at any time
  useEffect(() => {
    if (isDone) leave()
  }, [isDone])
  return null
}
