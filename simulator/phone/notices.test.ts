import { beforeEach, expect, test, vi } from 'vitest'
import type { NoticeTap } from '@/platform'
import { phone } from './device'

beforeEach(() => phone.reset())

const startApp = async () => {
  vi.resetModules()
  return import('@/platform')
}
const listed = () => phone.notices.listed.map(({ title, banner, sound }) => ({ title, banner, sound }))

test('a tap that starts the app is told once', async () => {
  phone.notices.arrive({ title: 'The front door was opened', body: null, data: { kind: 'alarm' } })
  const [notice] = phone.notices.listed
  phone.notices.press(notice!.id)

  const told: NoticeTap[] = []
  const { notices } = await startApp()
  notices.onTap(tap => told.push(tap))
  const restarted = await startApp()
  restarted.notices.onTap(tap => told.push(tap))

  expect(told).toMatchObject([{ notice: { data: { kind: 'alarm' } }, action: null }])
  expect(phone.notices.listed).toEqual([])
})

test('only in the foreground does the app hear of a notice and say how it shows', async () => {
  const { notices } = await startApp()
  await notices.createChannel({ id: 'alarm', name: 'Alarm', importance: 'max', sound: 'alarm.wav' })
  notices.setPresentation(() => ({ banner: false, sound: true }))
  const heard: (string | null)[] = []
  notices.onReceived(({ title }) => heard.push(title))

  phone.notices.arrive({ title: 'here', body: null, channel: 'alarm' })
  phone.set({ appState: 'background' })
  phone.notices.arrive({ title: 'away', body: null })

  expect(heard).toEqual(['here'])
  expect(listed()).toEqual([
    { title: 'here', banner: false, sound: 'alarm.wav' },
    { title: 'away', banner: true, sound: 'default' },
  ])
})

test('progress takes the place of older progress in silence; a channel that is switched off shows nothing', async () => {
  const { notices } = await startApp()
  await notices.createChannel({ id: 'jobs', name: 'Jobs', importance: 'low' })
  const post = (title: string) =>
    notices.post({ id: 'job', title, body: '', data: {}, channel: 'jobs', isProgress: true })

  await post('10%')
  await post('20%')
  expect(listed()).toEqual([{ title: '20%', banner: true, sound: null }])

  await notices.dismiss('job')
  phone.notices.setImportance('jobs', 'none')
  await post('30%')
  expect(listed()).toEqual([])
  expect(await notices.channelImportance('jobs')).toBe('none')
})
