import { beforeEach, expect, test, vi } from 'vitest'
import { loadedStore } from '@/store/test-store'
import { CaptureTool } from '../../../../simulator/capture-tool'
import { phone } from '../../../../simulator/phone/device'
import { LINK_TIMES } from '../../../../simulator/radio'
import { codeOfRemote, GateRemotes } from '../../../../simulator/remotes'
import { type Home, newHome, seconds } from '../../../../simulator/test-world'

const GARAGE = '5'

let home: Home
let tool: CaptureTool
let remotes: GateRemotes

beforeEach(() => {
  home = newHome()
  const { world } = home
  world.radio.times = LINK_TIMES.realistic
  tool = world.add(new CaptureTool(world.air))
  remotes = world.add(new GateRemotes(world.air, gate().receiver))
})

const hub = () => home.world.hub('50e5fa38')
const gate = () => hub().doors.find(({ receiver }) => receiver)!

async function startApp() {
  vi.resetModules()
  const useStore = await loadedStore(home.server)
  const { installerAPI } = await import('@/core/api/api-client')
  const { prewarm } = await import('@/ble/ble-index')
  const { CodeCapture } = await import('./capture')
  const { data } = await installerAPI.unlock(home.server.records.installer.pin)
  const { setLockRadioCode } = useStore.getState()
  const save = (button: number, code: string, t: number) =>
    setLockRadioCode(GARAGE, { button, code, t, installerToken: data.token })
  const heard: [string, number][] = []
  const said: string[] = []
  const listener = {
    read: (code: string, t: number) => void heard.push([code, t]),
    say: (message: string) => void said.push(message),
  }
  return { state: useStore.getState, capture: new CodeCapture(), listener, heard, said, save, prewarm }
}

test('a code that was read from the remote opens the gate, a wrong one doesn’t', async () => {
  const { state, capture, listener, heard, save } = await startApp()
  void capture.start(listener)
  await seconds(3)
  remotes.press('433 MHz', 'A')
  await seconds(2)
  expect(heard).toEqual([[codeOfRemote('433 MHz', 'A').toString(16).toUpperCase(), 340]])
  // The remote itself has opened the gate.
  gate().isOpen = false

  for (const [code, opens] of [
    ['abcdef', false],
    [heard[0]![0], true],
  ] as const) {
    void capture.stop()
    await seconds(2)
    const saved = save(1, code, 340)
    await seconds(8)
    expect(await saved).toBe('sent')
    const door = state().modules.find(({ id }) => id === GARAGE)!.endpoints[1]!
    void state().endpointAction(GARAGE, door, 'open')
    await seconds(8)
    expect([code, gate().isOpen]).toEqual([code, opens])
  }
})

test.each([0.1, 0.4, 0.7, 2])(
  '%f s after the phone began to look for the tool the hub gets its code alone, and once',
  async after => {
    const { capture, listener, save } = await startApp()
    void capture.start(listener)
    await seconds(after)
    let isToolFree: boolean | undefined
    vi.spyOn(hub(), 'receive').mockImplementationOnce((...payload) => {
      isToolFree = !home.world.radio.isConnected(tool)
      return hub().receive(...payload)
    })
    void capture.stop().then(() => save(2, '1a2b3c', 350))
    await seconds(20)
    expect(isToolFree).toBe(true)
    expect(hub().radioButtons.codes).toEqual(new Map([[2, { code: 0x1a2b3c, periodUs: 350 }]]))
    expect(hub().verdicts).toEqual([1])
  },
)

test('whoever ends the reading while the phone still connects to the tool can save at once', async () => {
  const { capture, listener, save } = await startApp()
  phone.fault('connect', 'late after', { ms: 5000 })
  void capture.start(listener)
  await seconds(1)
  void capture.stop()
  const saved = capture.stop().then(() => {
    expect(home.world.radio.isConnected(tool)).toBe(false)
    return save(2, '1a2b3c', 350)
  })
  await seconds(12)
  expect(await saved).toBe('sent')
})

test('four buttons are copied one after the other, though Android mutes a phone that searches so often', async () => {
  const { capture, listener, heard, save } = await startApp()
  const { startProximityScan } = await import('@/ble/ble-link')
  // The app's own scan goes on after each reading, which counts as another search.
  startProximityScan(['Sorvand-00000000'], () => {})
  for (const [i, button] of (['A', 'B', 'C', 'D'] as const).entries()) {
    void capture.start(listener)
    const isListening = () => capture.state.getState().phase === 'listening'
    for (let waited = 0; waited < 40 && !isListening(); waited++) await seconds(1)
    remotes.press('433 MHz', button)
    await seconds(1)
    const saved = capture.stop().then(() => save(i + 1, ...heard[i]!))
    await seconds(8)
    expect(await saved).toBe('sent')
  }
  expect([...hub().radioButtons.codes.values()].map(({ code }) => code & 15)).toEqual([1, 2, 4, 8])
})

test('a phone that still looks for the hub finds the tool all the same', async () => {
  const { capture, listener, said, prewarm } = await startApp()
  hub().rssi = null
  void prewarm('50e5fa38')
  await seconds(3)
  void capture.start(listener)
  await seconds(3)
  expect(said.at(-1)).toBe('doors.radioCaptureWait')
  tool.cutPower()
  await seconds(1)
  expect([said.at(-1), capture.state.getState().phase]).toEqual(['doors.radioCaptureLost', 'idle'])
})
