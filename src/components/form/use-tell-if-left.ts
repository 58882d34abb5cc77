import { useEffect, useRef, useState } from 'react'
import { currentSession } from '@/core/session/auth-store'
import { useStore } from '@/store/device-store'

/** Tells what went wrong as a toast, if the form that would show it was left meanwhile: people take it for saved. */
export function useTellIfLeft() {
  const [session] = useState(currentSession)
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])
  return (problem: string) => {
    // Whoever signs in next has saved nothing.
    if (!isOpen.current && session === currentSession()) useStore.getState().showToast(problem)
  }
}
