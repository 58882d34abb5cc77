import type { tr } from '@/i18n/lookup'
import {
  type AutoCloseSummary,
  autoCloseMissed,
  fmtAutoCloseDelay,
  missedLineKey,
} from '@/model/doors/auto-close-rules'

/** Whether gates close by themselves, in a few words. */
export function autoCloseValue({ enabled, reason }: AutoCloseSummary, t: typeof tr): string | undefined {
  if (!enabled) return reason ? undefined : t('autoClose.row.off')
  const secs = enabled.endpoint.autoClose?.secs
  return secs ? t('autoClose.row.on', { delay: fmtAutoCloseDelay(secs, t) }) : undefined
}

/** What matters most about it now. */
export function autoCloseLine(
  { reason, pendingHandoff, lastMissed }: AutoCloseSummary,
  t: typeof tr,
): string {
  if (reason) return t(`autoClose.reason.${reason}`)
  if (pendingHandoff) return t('autoClose.row.pending')
  const missed = lastMissed && autoCloseMissed(lastMissed.endpoint)
  return t(missed ? missedLineKey(missed) : 'autoClose.row.sub')
}
