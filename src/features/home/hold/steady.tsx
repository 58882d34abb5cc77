import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from '@/ui/theme'

/** A finger that is on its way can't follow what moves. */
const ON_ITS_WAY_MS = 400

interface SteadyProps {
  /** Changes with the places of the children. */
  place: string
  /** While they are arranged, their new order is no move: they stand where the finger has put them. */
  arranging?: boolean
  children: ReactNode
}

/** Takes no touches right after its children have moved: they were meant for what stood there before. */
export function Steady({ place, arranging = false, children }: SteadyProps) {
  const [settled, setSettled] = useState(place)
  useEffect(() => {
    if (place === settled) return
    const timer = setTimeout(setSettled, ON_ITS_WAY_MS, place)
    return () => clearTimeout(timer)
  }, [place, settled])
  const isMoving = place !== settled && !arranging
  return (
    // Android would merge it into another view at rest, and build all doors anew each time.
    <View collapsable={false} style={[styles.children, isMoving && styles.moving]}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  children: { gap: space.md },
  moving: { pointerEvents: 'none' },
})
