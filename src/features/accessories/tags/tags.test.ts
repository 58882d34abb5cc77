import { beforeEach, expect, test, vi } from 'vitest'
import { testDoor, testHub } from '@/model/records/test-hub'
import { useNfcTags } from '@/services/handover/nfc-tag-store'
import { phone } from '../../../../simulator/phone/device'
import { bindTag, renameTag } from './bind-tag'
import { awaitTag } from './read-tag'

beforeEach(() => {
  phone.reset()
  useNfcTags.setState({ tags: [] })
})

/** What a page hears that waits for a tag. */
function openPage() {
  const heard: string[] = []
  const stop = awaitTag({ onTag: uid => heard.push(uid), onProblem: problem => heard.push(problem) })
  return { heard, stop }
}
const touch = async (uid: string) => {
  await phone.nativeUnlock.touchTag(uid)
  await new Promise(resolve => setTimeout(resolve))
}

test('a tag counts only while somebody can see that the app waits for it', async () => {
  const { heard, stop } = openPage()
  phone.set({ appState: 'background' })
  await touch('04A1')
  expect(heard).toEqual([])
  phone.set({ appState: 'active' })
  await touch('04a2')
  expect(heard).toEqual(['04A2'])
  stop()

  const left = openPage()
  void phone.nativeUnlock.touchTag('04A3')
  left.stop()
  await touch('04A4')
  expect(left.heard).toEqual([])
})

test('a card with another number at each touch is turned down, and so is NFC that is off', async () => {
  const { heard, stop } = openPage()
  await touch('08a1b2c3')
  stop()
  phone.set({ nfc: 'off' })
  const other = openPage()
  await vi.waitFor(() => expect([...heard, ...other.heard]).toEqual(['random', 'off']))
})

test('a tag that is bound again keeps its name and opens the other door', () => {
  const module = testHub({ endpoints: [testDoor(41, 'entrance', 0), testDoor(42, 'parking', 1)] })
  const [entrance, gate] = module.endpoints.map(endpoint => ({ module, endpoint, name: '' }))
  const sticker = bindTag('04A1', entrance!)
  renameTag(sticker, ` ${'Car key '.repeat(6)}`)
  bindTag('W102', entrance!)
  renameTag(bindTag('04A2', entrance!), '  ')
  bindTag('04A1', gate!)
  expect(useNfcTags.getState().tags).toMatchObject([
    { uid: 'W102', name: 'Watch' },
    { uid: '04A2', name: 'Tag 1' },
    { uid: '04A1', name: 'Car key '.repeat(5), endpointKey: gate!.endpoint.id, createdAt: sticker.createdAt },
  ])
})
