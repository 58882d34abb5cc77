import { Text, type TextProps, type TextStyle } from 'react-native'
import { useTheme } from '@/ui/theme'

interface LabTextProps extends TextProps {
  size: number
  weight?: TextStyle['fontWeight']
  color?: string
}

/** English from left to right, in the phone's own letters. */
export function LabText({ size, weight = '400', color, style, ...text }: LabTextProps) {
  const { c } = useTheme()
  return (
    <Text
      {...text}
      style={[{ fontSize: size, fontWeight: weight, color: color ?? c.text, writingDirection: 'ltr' }, style]}
    />
  )
}
