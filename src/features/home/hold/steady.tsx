import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ON_ITS_WAY_MS } from '@/ui/settled'
import { space } from '@/ui/theme'

interface SteadyProps {
  /** Changes with the places of the children. */
  place: string
  /** While they are arranged, their new order is no move: they stand where the finger has put them. */
  arranging?: boolean
  children: ReactNode
}

/** Takes no touches right after its children have moved: they were meant for what stood there before. */
export function Steady({ place, arranging = false, children }: SteadyProps) {
  const [isDrawn, setDrawn] = useState(false)
  const [settled, setSettled] = useState<string>()
  // Only the first drawing tells how far down the page they begin: until then they have come, and not moved.
  if (isDrawn && settled === undefined) setSettled(place)
  useEffect(() => {
    if (settled === undefined || place === settled) return
    const timer = setTimeout(setSettled, ON_ITS_WAY_MS, place)
    return () => clearTimeout(timer)
  }, [place, settled])
  const isMoving = settled !== undefined && place !== settled && !arranging
  return (
    // Android would merge it into another view at rest, and build all doors anew each time.
    <View
      collapsable={false}
      onLayout={() => setDrawn(true)}
      style={[styles.children, isMoving && styles.moving]}
    >
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  children: { gap: space.md },
  moving: { pointerEvents: 'none' },
})
