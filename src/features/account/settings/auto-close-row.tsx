import { PageRow } from '@/components/rows/page-row'
import { useT } from '@/i18n/lookup'
import type { AutoCloseSummary } from '@/model/doors/auto-close-rules'
import { autoCloseLine, autoCloseValue } from './auto-close-texts'

const PAGE = '/(app)/door-auto-close'

/** For people with a gate that could close by itself. A gate that still lacks its key is led to first. */
export function AutoCloseRow({ summary }: { summary: AutoCloseSummary }) {
  const { t } = useT()
  const { available, pendingHandoff, settable } = summary
  if (!available) return null
  return (
    <PageRow
      page={pendingHandoff ? `${PAGE}?step=handoff` : PAGE}
      icon="timer-outline"
      title={t('autoClose.row.title')}
      sub={autoCloseLine(summary, t)}
      value={autoCloseValue(summary, t)}
      disabled={settable.length === 0 && !pendingHandoff}
    />
  )
}
