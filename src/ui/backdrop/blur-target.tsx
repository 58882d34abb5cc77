import { BlurTargetView } from 'expo-blur'
import { createContext, type ReactNode, type RefObject, useContext, useRef } from 'react'
import { type StyleProp, View, type ViewInstance, type ViewStyle } from 'react-native'
import { GLASS_BACKDROP_IMPL } from './glass-backend'

export type BlurTarget = RefObject<ViewInstance | null>

const TargetContext = createContext<BlurTarget | null>(null)

const canBlur = GLASS_BACKDROP_IMPL === 'blur'

/** Stands around the screens and the sheets above them, and tells the sheets what they may blur. */
export function BlurTargetProvider({ children }: { children: ReactNode }) {
  const target = useRef<ViewInstance>(null)
  return <TargetContext value={canBlur ? target : null}>{children}</TargetContext>
}

interface BlurTargetSurfaceProps {
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Holds the screens: what it draws shows blurred behind the sheets. */
export function BlurTargetSurface({ style, children }: BlurTargetSurfaceProps) {
  const target = useBlurTarget()
  const content = <NoBlurTarget>{children}</NoBlurTarget>
  return target ? (
    <BlurTargetView ref={target} style={[{ flex: 1 }, style]}>
      {content}
    </BlurTargetView>
  ) : (
    <View style={[{ flex: 1 }, style]}>{content}</View>
  )
}

/** Nothing can blur the view that it is drawn in. */
export const NoBlurTarget = ({ children }: { children: ReactNode }) => (
  <TargetContext value={null}>{children}</TargetContext>
)

export const useBlurTarget = () => useContext(TargetContext)
