import { isAxiosError } from 'axios'
import { crashReporter } from '@/platform'

/** For failures that are dealt with: one that is no failed request is a mistake in the code, and nobody else hears of it. */
export function reportMistake(error: unknown): void {
  if (!isAxiosError(error)) crashReporter.capture(error)
}
