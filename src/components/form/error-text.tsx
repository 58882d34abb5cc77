import { AppText, type AppTextProps } from '@/ui/app-text'
import { useTheme } from '@/ui/theme'

interface ErrorTextProps extends Pick<AppTextProps, 'center' | 'style'> {
  text: string
}

/** What went wrong, beside what it went wrong with. Screen readers say it at once. */
export function ErrorText({ text, ...look }: ErrorTextProps) {
  const { c } = useTheme()
  return (
    <AppText {...look} variant="caption" color={c.danger} role="alert">
      {text}
    </AppText>
  )
}
