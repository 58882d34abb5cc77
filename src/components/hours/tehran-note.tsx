import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { useMinuteTick } from '@/ui/now-tick'
import { useTheme } from '@/ui/theme'

const TEHRAN_OFFSET_MIN = -210

/** Hours are Tehran's, wherever door and phone are. Where the phone shows another time, people would take them for theirs. */
export function TehranNote() {
  const { c } = useTheme()
  const { t } = useT()
  const now = new Date(useMinuteTick())
  if (now.getTimezoneOffset() === TEHRAN_OFFSET_MIN) return null
  return (
    <AppText variant="caption" color={c.textDim}>
      {t('hours.tehran')}
    </AppText>
  )
}
