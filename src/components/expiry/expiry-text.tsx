/*
 * Turns an expiry timestamp into a short caption whose wording, weight and colour follow the state
 * that `expiryInfo` reports. The caller passes `now`, so the text moves on when the caller renders
 * again with a later time.
 */
import type { StyleProp, TextStyle } from 'react-native'
import { useT } from '@/i18n/lookup'
import { expiryInfo } from '@/model/people-rules/access-expiry'
import { AppText } from '@/ui/app-text'
import { useTheme } from '@/ui/theme'

interface ExpiryTextProps {
  iso: string | null | undefined
  now: number
  style?: StyleProp<TextStyle>
}

/** How long somebody's access still runs; nothing for one without an end. */
export function ExpiryText({ iso, now, style }: ExpiryTextProps) {
  const { c } = useTheme()
  const { t } = useT()
  const { state, days = 0, hours = 0 } = expiryInfo(iso, now)
  // Must come before the lookups below, which have no entry for this state.
  if (state === 'permanent') return null
  // With 0 hours left the "soon" caption uses wording without a number.
  const caption = {
    expired: t('people.expired'),
    soon: hours > 0 ? t('people.expiresHours', { n: hours }) : t('people.expiresSoon'),
    active: t('people.expiresDays', { n: days }),
  }[state]
  const color = { expired: c.danger, soon: c.warmInk, active: c.textDim }[state]
  return (
    <AppText variant="caption" weight={state === 'active' ? 'regular' : 'semi'} color={color} style={style}>
      {caption}
    </AppText>
  )
}
