import { apiErrorMessage } from '@/i18n/error-texts'
import { isOutOfReach } from '@/lib/http-failure'
import { FormError, type Request } from '@/lib/use-busy'
import type { AppTextProps } from '@/ui/app-text'
import { ErrorText } from './error-text'
import { NoInternetModal } from './no-internet-modal'

interface RequestErrorProps extends Pick<AppTextProps, 'center' | 'style'> {
  request: Request
  /** For an answer without a text that fits the language. */
  fallback?: string
  /** Tells in a dialog that the server can't be reached, where that is the likeliest trouble. */
  offlineDialog?: boolean
}

/** What went wrong with a form's last request, if anything did. */
export function RequestError({ request, fallback, offlineDialog = false, ...look }: RequestErrorProps) {
  const { failure, forgetFailure } = request
  if (failure === null) return null
  if (offlineDialog && isOutOfReach(failure)) return <NoInternetModal visible onClose={forgetFailure} />
  return <ErrorText {...look} text={problemText(failure, fallback)} />
}

export const problemText = (failure: unknown, fallback?: string) =>
  failure instanceof FormError ? failure.message : apiErrorMessage(failure, fallback)
