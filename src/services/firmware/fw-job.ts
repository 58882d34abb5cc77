import { create } from 'zustand'
import { type FirmwareImage, type OtaPhase, runOta } from '@/ble/firmware/lock-ota'
import { OtaError } from '@/ble/firmware/ota-error'
import { confirmScopedOta, preflightScopedOta } from '@/ble/firmware/scoped-allowlist'
import type { OtaProgress } from '@/ble/firmware/transfer'
import { type FirmwareRelease, getFirmwareImage, getFirmwareLatest } from '@/core/api/firmware'
import { useAuthStore } from '@/core/session/auth-store'
import { holdOtaReload } from '@/core/update-policy/bundle'
import { canUseScopedFirmware } from '@/core/update-policy/scoped-firmware'
import { Run } from '@/lib/run'
import { MINUTE_MS } from '@/lib/time'
import { waitWithin } from '@/lib/wait-within'
import { hubKeyOf, type Module } from '@/model/records/module'
import { ALLOWLIST_V3_FW, BLE_OTA_DEFLATE_MIN_FW } from '@/protocol/firmware'
import { setFwCanceller, setFwUpdating } from '@/settings/fw-screen-state'
import { useStore } from '@/store/device-store'
import { classifyFwError, DownloadError, type FwError } from './fw-error'

type ActivePhase = 'downloading' | OtaPhase
/** "confirm": the release needs a newer app first. */
export type FwPhase = ActivePhase | 'done' | 'error' | 'confirm'

/** The one firmware update of a hub that can run at a time. */
export interface FirmwareJob {
  moduleId: string
  canonicalId: string
  deviceId: number
  accountId: number
  phase: FwPhase
  /** Bytes. */
  sent: number
  total: number
  /** Seconds that sending will still take. */
  eta?: number
  fromVersion: number
  /** 0 until the release is known. */
  toVersion: number
  error?: FwError
  startedAt: number
  endedAt?: number
}

export type FwStartResult = 'started' | 'joined' | 'busy-other' | 'no-module' | 'no-account'

/** After so long without any progress a phase has failed. */
const STALL_MS: Record<ActivePhase, number> = {
  downloading: MINUTE_MS,
  connecting: MINUTE_MS / 2,
  sending: MINUTE_MS,
  restarting: MINUTE_MS / 2,
  verifying: 1.5 * MINUTE_MS,
}
const WATCH_MS = 5000
const LAST_RUN_MS = 5000
const IMAGE_LIFE_MS = 30 * MINUTE_MS
const KEEP_AWAKE = 'zemi-fw-ota'
/** Refusals of a packed image by hubs that may still take the same one as it is. */
const NOT_PACKED = [6, 11, 12, 13]

export const useFwJob = create<{ job: FirmwareJob | null }>(() => ({ job: null }))

// Other work over the radio keeps off the hub meanwhile.
useFwJob.subscribe(({ job }) => {
  if (isFwJobActive(job)) setFwUpdating(job.moduleId, job.canonicalId)
  else setFwUpdating(null)
})

export const isFwJobActive = (job: FirmwareJob | null): job is FirmwareJob & { phase: ActivePhase } =>
  job !== null && job.phase in STALL_MS

export function fwJobPercent({ phase, sent, total }: FirmwareJob): number {
  if (['restarting', 'verifying', 'done'].includes(phase)) return 100
  return phase === 'sending' && total > 0 ? Math.min(100, Math.floor((sent / total) * 100)) : 0
}

class FwRun extends Run {
  sendingSince?: number

  change(change: Partial<FirmwareJob>) {
    if (this.isCurrent) useFwJob.setState(({ job }) => ({ job: job && { ...job, ...change } }))
  }
  /** Ends the run with the job's last word. */
  close(change: Partial<FirmwareJob>) {
    this.change({ ...change, endedAt: Date.now() })
    this.end()
  }
}

let current: FwRun | undefined
let lastRun: Promise<void> = Promise.resolve()

export function startFwJob(moduleId: string): FwStartResult {
  const { job } = useFwJob.getState()
  if (isFwJobActive(job)) return job.moduleId === moduleId ? 'joined' : 'busy-other'
  const { modules, deviceFw } = useStore.getState()
  const module = modules.find(({ id }) => id === moduleId)
  const accountId = useAuthStore.getState().user?.id
  if (!module) return 'no-module'
  if (accountId === undefined) return 'no-account'

  watchAccount()
  const run = new FwRun()
  current = run
  const fromVersion = deviceFw[hubKeyOf(module.canonicalId)] ?? 0
  useFwJob.setState({
    job: {
      moduleId,
      canonicalId: module.canonicalId,
      deviceId: module.deviceId,
      accountId,
      phase: 'downloading',
      sent: 0,
      total: 0,
      fromVersion,
      toVersion: 0,
      startedAt: Date.now(),
    },
  })
  lastRun = perform(run, module, accountId, fromVersion, lastRun)
  return 'started'
}

export function cancelFwJob(): void {
  current?.end()
  useFwJob.setState({ job: null })
}

export async function cancelFwJobAndWait(): Promise<void> {
  cancelFwJob()
  await waitWithin(lastRun, LAST_RUN_MS)
}
setFwCanceller(cancelFwJobAndWait)

/** Forgets a job that has ended. */
export function dismissFwJob(): void {
  if (!isFwJobActive(useFwJob.getState().job)) useFwJob.setState({ job: null })
}

let isWatching = false

/** An update belongs to whoever started it. */
function watchAccount() {
  if (isWatching) return
  isWatching = true
  useAuthStore.subscribe(({ user }) => {
    const { job } = useFwJob.getState()
    if (job && job.accountId !== user?.id) cancelFwJob()
    if (cached && cached.accountId !== user?.id) cached = undefined
  })
}

/** The last image, so that another try needs no second download. */
let cached: { image: FirmwareImage; at: number; accountId: number } | undefined

function keepImage(image: FirmwareImage, accountId: number): FirmwareImage {
  cached = { image, at: Date.now(), accountId }
  return image
}

async function perform(
  run: FwRun,
  module: Module,
  accountId: number,
  fromVersion: number,
  before: Promise<void>,
) {
  const letReload = holdOtaReload('firmware update')
  const stopWatching = watch(run)
  let image =
    cached && cached.accountId === accountId && Math.abs(Date.now() - cached.at) < IMAGE_LIFE_MS
      ? cached.image
      : undefined
  try {
    await waitWithin(before, LAST_RUN_MS)
    if (!run.goesOn()) return
    image ??= await download(run, accountId, fromVersion)
    if (!image || !run.goesOn()) return
    run.change({ toVersion: image.version, total: image.bytes.length })

    const keyId = await preflightScopedOta(module.deviceId, image.version, accountId)
    if (!run.goesOn()) return
    run.keepAwake(KEEP_AWAKE)
    const version = await transfer(run, module.canonicalId, image, accountId)
    if (!run.goesOn()) return
    // Also for a hub that had the version already.
    run.change({ phase: 'verifying' })
    await confirmScopedOta(module.canonicalId, module.deviceId, version, accountId, keyId)
    if (!run.goesOn()) return

    useStore.getState()._onFwSeen(module.canonicalId, version, 0)
    cached = undefined
    run.close({ phase: 'done', sent: useFwJob.getState().job?.total, toVersion: version, eta: undefined })
  } catch (error) {
    run.close({ phase: 'error', error: classifyFwError(error, image !== undefined) })
  } finally {
    stopWatching()
    run.end()
    letReload()
  }
}

/** The latest release and its image; nothing when the run has ended meanwhile, or needs a newer app. */
async function download(
  run: FwRun,
  accountId: number,
  hubFirmware: number,
): Promise<FirmwareImage | undefined> {
  const release = await getFirmwareLatest()
  if (!run.goesOn()) return undefined
  run.change({ toVersion: release.version })
  if (release.version >= ALLOWLIST_V3_FW && !canUseScopedFirmware()) {
    run.close({ phase: 'confirm' })
    return undefined
  }
  const image = await fetchImage(run, release, hubFirmware >= BLE_OTA_DEFLATE_MIN_FW)
  return run.goesOn() ? keepImage(image, accountId) : undefined
}

/** Image and manifest come one after the other: in between a new release may have been published. */
async function fetchImage(
  run: FwRun,
  { version, manifest }: Pick<FirmwareRelease, 'version' | 'manifest'>,
  packed: boolean,
): Promise<FirmwareImage> {
  const onDownloadProgress = () => void run.goesOn()
  // The watch ends it, when nothing comes any more.
  const image = await getFirmwareImage(packed, { timeout: 0, signal: run.signal, onDownloadProgress }).catch(
    error => {
      throw new DownloadError(String(error))
    },
  )
  if (image.version !== version) {
    cached = undefined
    throw new DownloadError('Firmware release changed during download')
  }
  return { ...image, manifest }
}

async function transfer(run: FwRun, hubId: string, image: FirmwareImage, accountId: number): Promise<number> {
  const options = {
    signal: run.signal,
    onProgress: (progress: OtaProgress<OtaPhase>) => follow(run, progress),
  }
  try {
    return await runOta(hubId, image, options)
  } catch (error) {
    const isTooPacked =
      image.encoding === 'deflate' && error instanceof OtaError && NOT_PACKED.includes(error.code ?? 0)
    if (!isTooPacked || !run.goesOn()) throw error
  }
  const raw = await fetchImage(run, image, false)
  if (!run.goesOn()) throw new OtaError('cancelled', 'Cancelled')
  keepImage(raw, accountId)
  run.change({ total: raw.bytes.length })
  return runOta(hubId, raw, options)
}

function follow(run: FwRun, { phase, sent, total }: OtaProgress<OtaPhase>) {
  const { job } = useFwJob.getState()
  if (!run.goesOn() || !job) return
  if (phase !== 'sending') {
    run.sendingSince = undefined
    run.change({ phase, sent, total, eta: undefined })
    return
  }
  run.sendingSince ??= Date.now()
  const change = { phase, sent, total }
  if (job.phase === 'sending' && fwJobPercent(job) === fwJobPercent({ ...job, ...change })) return
  const elapsed = Math.max(1, Date.now() - run.sendingSince)
  const left = Math.ceil(((total - sent) * elapsed) / sent / 1000)
  run.change({ ...change, eta: left > 0 && Number.isFinite(left) ? left : undefined })
}

/** Ends a run that comes no further. Answers how to stop watching. */
function watch(run: FwRun): () => void {
  let lastTick = Date.now()
  const timer = setInterval(() => {
    const now = Date.now()
    // The phone kept the app asleep in between, or its clock was set: nobody knows how long the phase has stood still.
    if (Math.abs(now - lastTick - WATCH_MS) > WATCH_MS) run.progressAt = now
    lastTick = now
    const { job } = useFwJob.getState()
    if (!run.isCurrent || !isFwJobActive(job) || now - run.progressAt < STALL_MS[job.phase]) return
    run.close({ phase: 'error', error: { kind: job.phase === 'downloading' ? 'download' : 'generic' } })
  }, WATCH_MS)
  return () => clearInterval(timer)
}
