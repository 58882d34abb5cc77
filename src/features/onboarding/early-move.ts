import { type Href, useRouter } from 'expo-router'
import { useHouseStore } from '@/store/house-store'

/** The route guard moves people on once the server has told their houses. Until then a page moves them itself. */
export function useEarlyMove() {
  const router = useRouter()
  return (target: Href) => {
    if (!useHouseStore.getState().checked) router.replace(target)
  }
}
