import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '@/ui/app-text'
import { LIVE_REGION } from '@/ui/live-region'
import { space, useTheme } from '@/ui/theme'
import { StepBadge, type StepBadgeProps } from './badge'

interface StepBodyProps extends StepBadgeProps {
  title: string
  body: string
  children: ReactNode
}

/** What a step is about, below its sign, and what belongs to it. */
export function StepBody({ title, body, children, ...badge }: StepBodyProps) {
  const { c } = useTheme()
  return (
    <ScrollView style={styles.fill} contentContainerStyle={styles.content}>
      <StepBadge {...badge} />
      <View {...LIVE_REGION.status} style={styles.text}>
        <AppText variant="heading" weight="bold" center>
          {title}
        </AppText>
        <AppText color={c.textDim} center>
          {body}
        </AppText>
      </View>
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: { flexGrow: 1, gap: space.lg, paddingHorizontal: space.lg, paddingVertical: space.xl },
  text: { gap: space.sm },
})
