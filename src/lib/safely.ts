import { crashReporter } from '@/platform'

/** Calls somebody who listens. Their failure is theirs: what they are told of goes on, an unlock for example. */
export function safely(tell: () => void): void {
  try {
    tell()
  } catch (error) {
    crashReporter.capture(error)
  }
}
