import { recordUnlockFailure, type UnlockFailureReport } from '@/ble/reports/unlock-failure-queue'
import type { Module } from '@/model/records/module'
import type { UnlockOptions } from '../base/unlock-types'

/** The records know no cars: what drives one counts as a door. */
export const isGateForRecords = ({ endpoints }: Module, { garage }: UnlockOptions) =>
  garage === true && !endpoints.some(({ kind }) => kind === 'car')

/** For a command that the phone could give to nobody. */
export const noteUnsent = (module: Module, options: UnlockOptions, reason: string, error: string) =>
  noteUnlockFailure(options, {
    deviceId: module.deviceId,
    endpointId: options.endpointId,
    garage: isGateForRecords(module, options),
    method: 'none',
    reason,
    error,
  })

/** The server learns of doors that stayed shut. A command that only closes or tests is not worth a report. */
export function noteUnlockFailure(
  { kind = 'open', lock }: UnlockOptions,
  report: UnlockFailureReport,
  userId?: number,
): void {
  if (kind === 'open' || lock) void recordUnlockFailure(report, userId)
}
