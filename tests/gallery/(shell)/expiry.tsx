/*
 * Shows two expiry pickers, one for a new end and one for extending an end that already holds,
 * then texts for fixed distances from now. A minute tick supplies `now`, so the texts are worked
 * out afresh while the pickers keep their own state.
 */
import { useState } from 'react'
import { ExpiryPicker } from '@/components/expiry/expiry-picker'
import { ExpiryText } from '@/components/expiry/expiry-text'
import { useT } from '@/i18n/i18n'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/lib/time'
import { useMinuteTick } from '@/ui/now-tick'
import { space } from '@/ui/theme'
import { AppText, Card, Screen } from '@/ui/ui'

/**
 * One moment past and three ahead. The offsets are React keys too, so they must differ.
 */
const LEFT = [-DAY_MS, 10 * MINUTE_MS, 5 * HOUR_MS, 25 * HOUR_MS]

/** What an invitation starts with: a week, to the end of its last day. */
function inAWeek() {
  const end = new Date()
  // Days past the end of the month roll over: 28 January plus 7 becomes 4 February.
  end.setDate(end.getDate() + 7)
  end.setHours(23, 59, 0, 0)
  return end
}

export default function Expiry() {
  const { t, lang } = useT()
  const now = useMinuteTick()
  // The function is passed uncalled, so it runs for the first render only.
  const [end, setEnd] = useState(inAWeek)
  /** Nothing until the person changes the end that holds. */
  const [extended, setExtended] = useState<Date>()
  // Held in state without a setter: worked out in the render, this end would move with each tick.
  const [current] = useState(() => new Date(Date.now() + 30 * HOUR_MS))
  return (
    <Screen contentStyle={{ gap: space.md }}>
      <AppText variant="label" weight="semi">
        {t('invite.access.until')}
      </AppText>
      <Card>
        <ExpiryPicker value={end} onChange={setEnd} lang={lang} />
      </Card>
      <AppText variant="label" weight="semi">
        {t('user.extend')}
      </AppText>
      <Card>
        <ExpiryPicker
          value={extended ?? current}
          onChange={setExtended}
          lang={lang}
          keepsCurrent={extended === undefined}
        />
      </Card>
      <Card>
        {LEFT.map(left => (
          <ExpiryText key={left} iso={new Date(now + left).toISOString()} now={now} />
        ))}
      </Card>
    </Screen>
  )
}
