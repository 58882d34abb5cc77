import { useState } from 'react'
import { useStore } from '@/store/device-store'

/**
 * Whether the last load has told what there is, so that an empty list means "none". It stays as it was while another
 * load runs, which after a failure may yet bring something.
 */
export function useLoadTold(): boolean {
  const isLoading = useStore(state => state.loading)
  const hasTold = useStore(state => state.hubsTold && state.error === null)
  const [told, setTold] = useState(false)
  if (!isLoading && told !== hasTold) setTold(hasTold)
  return told
}
