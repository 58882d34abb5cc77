import { useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollViewInstance } from 'react-native'
import { clamp } from '@/lib/clamp'

/** While the pager moves by itself, its scroll events name the pages it passes. */
const MOVE_MS = 500

export function usePager(pages: number, width: number) {
  const scrollView = useRef<ScrollViewInstance>(null)
  const movingUntil = useRef(0)
  const [page, setPage] = useState(0)

  function goTo(index: number) {
    const target = clamp(index, 0, pages - 1)
    if (target === page) return
    scrollView.current?.scrollTo({ x: target * width, animated: true })
    setPage(target)
    movingUntil.current = Date.now() + MOVE_MS
  }

  function onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    if (Date.now() >= movingUntil.current) setPage(Math.round(Math.abs(nativeEvent.contentOffset.x) / width))
  }

  return { page, goTo, scrollView, onScroll }
}
