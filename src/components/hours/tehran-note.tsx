import { useT } from '@/i18n/lookup'
import { MINUTE_MS, TEHRAN_OFFSET_MS } from '@/lib/time'
import { AppText } from '@/ui/app-text'
import { useMinuteTick } from '@/ui/now-tick'
import { useTheme } from '@/ui/theme'

/** Hours are Tehran's, wherever door and phone are. Where the phone shows another time, people would take them for theirs. */
export function TehranNote() {
  const { c } = useTheme()
  const { t } = useT()
  const offsetMin = -new Date(useMinuteTick()).getTimezoneOffset()
  if (offsetMin * MINUTE_MS === TEHRAN_OFFSET_MS) return null
  return (
    <AppText variant="caption" color={c.textDim}>
      {t('hours.tehran')}
    </AppText>
  )
}
