import { crashReportEnvironment } from '@/core/update-policy/lab-build'
import { type Breadcrumb, config, crashReporter, updates } from '@/platform'

export function startCrashReports() {
  crashReporter.init({
    dsn: config.crashReportDsn,
    environment: crashReportEnvironment(),
    beforeBreadcrumb: withoutPrivateData,
  })
  crashReporter.setTag('ota', updates.updateId ?? 'embedded')
}

/** Console lines, and the texts under the finger that come with each touch, may be anything that people type or read. */
const PRIVATE = new Set(['console', 'touch', 'ui.multiClick'])

/** Of a request only its path stays: the query may hold what belongs to the user. */
export function withoutPrivateData(crumb: Breadcrumb): Breadcrumb | null {
  if (PRIVATE.has(crumb.category ?? '')) return null
  const url = crumb.data?.url
  if (typeof url !== 'string') return crumb
  return { ...crumb, data: { ...crumb.data, url: url.split('?', 1)[0] } }
}
