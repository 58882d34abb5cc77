import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { FAULTS, type Fault, type Step } from '../../../simulator/phone/faults'
import { createSigner } from '../../../simulator/signer'
import { keyIdOf, SCOPE, writeKeyList } from '../../../simulator/tables'
import { createWorld } from '../../../simulator/world'

/** In each case the way to the open door takes other steps. */
const CASES = [
  'at its known address',
  'that a touch has called',
  'over the warm link',
  'that is new to the phone and its key',
] as const

/** What goes wrong with a hold: a step, after so many of the same name. */
interface Trouble {
  step: Step
  skip: number
  fault: Fault
}

const cmd = Uint8Array.of(0, 0x01, 0xf4, 0x80, 0, 0)
const signer = createSigner(phone)
const list = { version: 1, keys: new Map([[keyIdOf(signer.publicKeyRaw), SCOPE.door]]), hoursRequired: 0 }
const blobV3 = writeKeyList(list, 3)
const options = { ...signer, cmd, refreshAllowlist: async () => ({ version: 1, blob: blobV3, blobV3 }) }

const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)

beforeEach(() => void vi.useFakeTimers())

let app: typeof import('../ble-link') | undefined
let hubs = 0

/** One hold, one more a minute later, and what the hub made of them. */
async function hold(hubCase: (typeof CASES)[number], trouble?: Trouble) {
  // The app runs on from hold to hold, unless it has to take the steps of its start.
  const isStart = !trouble || ['storage', 'permissions'].includes(trouble.step)
  if (isStart || !app || phone.shelf.getItem('ble_conservative')) {
    phone.shelf.removeItem('ble_conservative')
    vi.resetModules()
    app = await import('../ble-link')
  }
  const world = createWorld()
  phone.join(world)
  const isNew = hubCase === 'that is new to the phone and its key'
  const id = String(10_000_000 + hubs++)
  const hub = world.addHub({ id, keys: isNew ? [] : [signer.publicKeyRaw] })
  if (!isNew) app.rememberDeviceId(hub.id, hub.address)
  if (hubCase === 'over the warm link') await app.prewarm(hub.id, { ...signer, cmd })
  await minutes(0)

  async function press() {
    const before = hub.pulses.length
    let outcome = 'none'
    app?.bleUnlock(hub.id, options).then(
      () => (outcome = 'opened'),
      error => (outcome = error.delivery),
    )
    await minutes(1)
    return { outcome, moves: hub.pulses.length - before }
  }

  phone.faults.taken.length = 0
  if (trouble) phone.fault(trouble.step, trouble.fault, { skip: trouble.skip })
  if (hubCase === 'that a touch has called') {
    app.warmForTap(hub.id, signer.presign, undefined, cmd)
    await vi.advanceTimersByTimeAsync(500)
  }
  const first = await press()
  const steps = [...phone.faults.taken]
  phone.faults.clear()
  phone.set({ bluetooth: 'PoweredOn' })
  const next = await press()
  if (isStart) app = undefined
  return { steps, first, next }
}

const count = (steps: Step[], wanted: Step) => steps.filter(step => step === wanted).length

/** What the app has to say, from the steps that it took and from what the door did. */
function isTrue({ step, fault }: Trouble, { steps, first }: Awaited<ReturnType<typeof hold>>) {
  if (first.outcome === 'opened') return first.moves === 1
  // The phone's notes make a hold faster; none needs them.
  if (step === 'storage' && /^(fail|hang|late)/.test(fault)) return false
  // Nobody but the hub knows what became of a payload without a verdict.
  const verdicts = count(steps, 'read 0006') - Number(step === 'read 0006')
  if (count(steps, 'write 0003') > verdicts) return first.outcome === 'unknown' && first.moves <= 1
  return ['pre-write', 'rejected'].includes(first.outcome) && first.moves === 0
}

test.each(CASES)(
  'whatever goes wrong with a hub %s, the app says what the door did, and the next hold opens it',
  { timeout: 180_000 },
  async hubCase => {
    const { steps, first } = await hold(hubCase)
    expect(first).toEqual({ outcome: 'opened', moves: 1 })

    const wrong: unknown[] = []
    for (const [at, step] of steps.entries()) {
      for (const fault of FAULTS) {
        const trouble = { step, fault, skip: count(steps.slice(0, at), step) }
        const run = await hold(hubCase, trouble)
        // A phone that never ends one of these keeps every later hold waiting for it.
        const isStuck = fault.startsWith('hang') && ['permissions', 'connect'].includes(step)
        const isOver = isStuck || (run.next.outcome === 'opened' && run.next.moves === 1)
        const hasStruck = count(run.steps, step) > trouble.skip
        if (!hasStruck || !isTrue(trouble, run) || !isOver) wrong.push({ ...trouble, ...run })
      }
    }
    expect(wrong).toEqual([])
  },
)
