import { tr } from '@/i18n/lookup'
import { createSerializer } from '@/lib/serializer'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { notices, type Unsubscribe } from '@/platform'
import { FW_NOTIF_KIND } from '@/settings/fw-screen-state'
import { useStore } from '@/store/device-store'
import { createDefaultChannel, DEFAULT_CHANNEL, ensureNotificationPermission } from '../notices/notices'
import { type FirmwareJob, fwJobPercent, isFwJobActive, useFwJob } from './fw-job'

export const FW_NOTIF_ID = 'fw-update'
const FW_NOTIF_CHANNEL = 'fw-update'
/** In percent: a notice that changed with each one would never rest. */
const FW_NOTIF_STEP = 5

export type FwNotice = { kind: 'progress'; pct: number } | { kind: 'done' | 'failed' | 'clear' }

interface Plan {
  notice?: FwNotice
  /** The step that the notice shows now; -1 for none. */
  shown: number
}

/** What the change of the job means for its notice. */
export function planFwNotice(before: FirmwareJob | null, job: FirmwareJob | null, shown: number): Plan {
  const wasActive = isFwJobActive(before)
  if (!isFwJobActive(job)) {
    const kind = job?.phase === 'done' ? 'done' : job?.phase === 'error' ? 'failed' : 'clear'
    return { notice: wasActive ? { kind } : undefined, shown: -1 }
  }
  const pct = fwJobPercent(job)
  const isNew = !wasActive || before.moduleId !== job.moduleId
  const step = pct - (pct % FW_NOTIF_STEP)
  const isDue = isNew || step > shown || before.phase !== job.phase
  return isDue ? { notice: { kind: 'progress', pct }, shown: Math.max(step, isNew ? 0 : shown) } : { shown }
}

const OWN_WORDS = ['download', 'bluetooth', 'busy', 'rejected']

export function fwNoticeContent(notice: FwNotice, { moduleId, toVersion, error }: FirmwareJob) {
  const data = { kind: FW_NOTIF_KIND, moduleId, event: notice.kind }
  if (notice.kind === 'progress')
    return { title: tr('fw.notif.title'), body: tr('fw.notif.body', { pct: notice.pct }), data }
  if (notice.kind === 'done') {
    const module = useStore.getState().modules.find(({ id }) => id === moduleId)
    const name = module ? moduleDisplayName(module) : ''
    return {
      title: tr('fw.notif.doneTitle'),
      body: tr('fw.notif.doneBody', { name, v: toVersion }),
      data,
    }
  }
  const isTold = error && OWN_WORDS.includes(error.kind)
  return {
    title: tr('fw.notif.failTitle'),
    body: tr(isTold ? 'fw.notif.failBody' : 'fw.notif.failBodyCheck'),
    data,
  }
}

let channels: Promise<unknown> | undefined

const createChannels = () =>
  Promise.all([
    createDefaultChannel(),
    notices.createChannel({
      id: FW_NOTIF_CHANNEL,
      name: tr('fw.notif.channel'),
      importance: 'low',
      sound: null,
      showsBadge: false,
    }),
  ])

/** An app that was ended in the middle of an update has left its notice behind. */
async function dismissStale() {
  if (isFwJobActive(useFwJob.getState().job)) return
  const isStale = (await notices.listed()).some(
    ({ id, data }) => id === FW_NOTIF_ID && data.event === 'progress',
  )
  if (isStale) await notices.dismiss(FW_NOTIF_ID)
}

let stop: Unsubscribe | undefined

/** Keeps one notice that tells how the update of a hub goes. It lasts as long as the app; more calls change nothing. */
export function registerFwNotifications(): Unsubscribe {
  if (stop) return stop
  const inOrder = createSerializer()
  const step = (run: () => Promise<unknown>) => void inOrder(run).catch(() => {})
  let shown = -1
  let mayPost: boolean | undefined
  step(dismissStale)

  stop = useFwJob.subscribe(({ job }, { job: before }) => {
    const plan = planFwNotice(before, job, shown)
    shown = plan.shown
    const { notice } = plan
    if (!notice) return
    if (notice.kind === 'clear' || !job) {
      step(() => notices.dismiss(FW_NOTIF_ID))
      return
    }
    step(async () => {
      if (mayPost === undefined || (notice.kind === 'progress' && job.phase === 'downloading'))
        mayPost = await ensureNotificationPermission()
      if (!mayPost) return
      channels ??= createChannels().catch(error => {
        channels = undefined
        throw error
      })
      await channels
      const isProgress = notice.kind === 'progress'
      await notices.post({
        id: FW_NOTIF_ID,
        ...fwNoticeContent(notice, job),
        channel: isProgress ? FW_NOTIF_CHANNEL : DEFAULT_CHANNEL,
        isProgress,
      })
    })
  })
  return stop
}
