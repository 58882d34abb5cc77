import * as Sentry from '@sentry/react-native'
import type { CrashReporter } from '../contract'

export const crashReporter: CrashReporter = {
  init: ({ dsn, environment, beforeBreadcrumb }) =>
    Sentry.init({
      enabled: dsn !== '',
      dsn,
      environment,
      sendDefaultPii: false,
      enableAutoSessionTracking: false,
      attachScreenshot: false,
      // No `tracesSampleRate`: even with 0 every request would carry tracing headers.
      beforeBreadcrumb(crumb) {
        const kept = beforeBreadcrumb(crumb)
        return kept && { ...crumb, ...kept }
      },
    }),
  setUser: Sentry.setUser,
  setTag: Sentry.setTag,
  capture: error => void Sentry.captureException(error),
  wrap: Sentry.wrap,
}
