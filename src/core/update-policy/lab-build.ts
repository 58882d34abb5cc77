import { facts } from '@/platform'

/** Crashes of the developers' own builds are kept apart. */
export const crashReportEnvironment = (applicationId = facts.applicationId) =>
  applicationId.endsWith('.lab') ? 'lab' : undefined
