import { expect, test, vi } from 'vitest'
import { loadedStore } from '@/store/test-store'
import { phone } from '../../../../simulator/phone/device'
import { FAULTS as PHONE_FAULTS, type Step } from '../../../../simulator/phone/faults'
import type { Fault as ServerFault } from '../../../../simulator/server/traffic'
import { newHome } from '../../../../simulator/test-world'

const SERVER_FAULTS: ServerFault[] = [
  ...(['lose', 'lose answer', 'cut answer', 'hang'] as const),
  ...(['error page', 'block page', 'maintenance page'] as const),
  ...[401, 403, 404, 409, 429, 503].map(status => ({ status })),
]

const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)

/** One hold: what the app says of it, and what the door, the guard and the server's log say. */
async function startHome(network: 2 | 3, isLinked: boolean) {
  const { world, server } = newHome()
  vi.resetModules()
  const useStore = await loadedStore(server)
  const { remainingActuatorMs } = await import('../hubs/actuator-guard')
  const { dropWarm, flushUnlockLog } = await import('@/ble/ble-index')
  const hub = world.hub('40d3e521')
  const logged = () =>
    server.records.events.filter(({ event_type, device }) => event_type === 'door_unlock' && device === 4)
      .length

  async function hold(spoil?: () => void) {
    hub.network.state = network
    await useStore.getState().fetchAll()
    await minutes(0.1)
    if (!isLinked) dropWarm()
    await minutes(0.1)
    phone.faults.taken.length = 0
    server.requests.length = 0
    spoil?.()
    const before = hub.pulses.length
    let outcome = 'none'
    let guarded = false
    useStore
      .getState()
      ._adaptiveUnlock('4', { endpointId: 41, endpointKey: '4:41' })
      .then(word => {
        outcome = word
        guarded = remainingActuatorMs(hub.id) > 20_000
      })
    // By then an undisturbed hold is over and told; what follows only watches the door.
    await minutes(0.01)
    const steps = [...phone.faults.taken]
    await minutes(2)
    const requests = server.requests.map(({ method, path }) => `${method} ${path}`)
    phone.faults.clear()
    phone.set({ bluetooth: 'PoweredOn' })
    server.calm()
    return { outcome, guarded, moves: hub.pulses.length - before, steps, requests }
  }
  return { hold, server, logged, flushUnlockLog }
}
type Hold = Awaited<ReturnType<Awaited<ReturnType<typeof startHome>>['hold']>>

/** Whether the app's word fits what the door did. */
function isTrue({ outcome, guarded, moves }: Hold): boolean {
  if (outcome === 'accepted') return moves === 1
  // Nobody may press again before somebody has looked.
  if (outcome === 'outcome-unknown') return moves <= 1 && guarded
  return ['not-sent', 'rejected', 'busy-not-enqueued', 'cancelled'].includes(outcome) && moves === 0
}

test.each([
  { where: 'online', network: 3, isLinked: true },
  { where: 'to which the phone has a link', network: 2, isLinked: true },
  { where: 'to which the phone has to connect', network: 2, isLinked: false },
] as const)(
  'whatever goes wrong on the way to a hub $where, the app says what the door did, once',
  { timeout: 180_000 },
  async ({ network, isLinked }) => {
    const { hold, server, logged, flushUnlockLog } = await startHome(network, isLinked)
    const before = logged()
    await hold()
    const clean = await hold()
    expect(clean).toMatchObject({ outcome: 'accepted', moves: 1 })
    const wrong: unknown[] = []
    const told = { accepted: 2, moves: 2 }

    function judge(name: string, run: Hold) {
      // Neither a phone that can't write nor a server that refuses an opening for good will ever log it.
      const isLoggable = !/^storage|ble_event.*40[34]/.test(name)
      told.accepted += Number(run.outcome === 'accepted' && isLoggable)
      told.moves += run.moves
      if (!isTrue(run)) wrong.push({ name, ...run })
    }
    /** Whatever has gone wrong, the next hold opens the door again. */
    async function recover(after: string) {
      const run = await hold()
      judge(`after ${after}`, run)
      if (run.outcome !== 'accepted') wrong.push({ after, ...run })
    }

    for (const [at, step] of clean.steps.entries()) {
      const skip = clean.steps.slice(0, at).filter((before: Step) => before === step).length
      for (const fault of PHONE_FAULTS) {
        // A phone that never writes keeps its notes from the server, too.
        if (step === 'storage' && fault.startsWith('hang')) continue
        // A radio ends each connect at the limit that it was given.
        if (step === 'connect' && fault.startsWith('hang')) continue
        judge(`${step} ${skip}: ${fault}`, await hold(() => phone.fault(step, fault, { skip })))
      }
      await recover(step)
    }
    for (const request of new Set(clean.requests)) {
      for (const fault of SERVER_FAULTS)
        judge(`${request}: ${JSON.stringify(fault)}`, await hold(() => server.disturb(request, fault)))
      await recover(request)
    }
    expect(wrong).toEqual([])

    await flushUnlockLog({ ignoreBackoff: true })
    await minutes(1)
    expect(logged() - before).toBeGreaterThanOrEqual(told.accepted)
    expect(logged() - before).toBeLessThanOrEqual(told.moves)
  },
)
