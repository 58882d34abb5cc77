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

/** Console lines and the queries of addresses may hold what belongs to the user. */
export function withoutPrivateData(crumb: Breadcrumb): Breadcrumb | null {
  if (crumb.category === 'console') return null
  const url = crumb.data?.url
  if (typeof url !== 'string') return crumb
  return { ...crumb, data: { ...crumb.data, url: url.split('?', 1)[0] } }
}
