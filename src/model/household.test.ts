import { afterEach, expect, test } from 'vitest'
import { useLangStore } from '@/i18n/i18n'
import { ask, signIn } from '../../simulator/server/ask'
import { createServer, household } from '../../simulator/server/index'
import { deviceToModule } from './device-mapping'
import type { DeviceRecord } from './device-record'
import { moduleDisplayName } from './endpoint-labels'
import type { Module } from './module'

const OWNER = '989121110001'
const MEMBER = '989121110002'
const GARAGE_GUEST = '989121110003'

const server = createServer({ records: household() })
const { setLang, lang } = useLangStore.getState()
afterEach(() => setLang(lang))

async function hubsOf(phone: string): Promise<Module[]> {
  const { token, user } = await signIn(server, phone)
  const { body } = await ask(server, 'GET', '/devices/', undefined, token)
  return body.results.map((device: DeviceRecord) => deviceToModule(device, { currentUserId: user.id }))
}

test.each([
  { who: OWNER, language: 'en', doors: ['Entrance', 'Back door', 'Shop', 'Entrance', 'Home 2 · Parking'] },
  { who: MEMBER, language: 'fa', doors: ['در ورودی', 'Back door', 'مغازه', 'در ورودی', 'خانه ۲ · پارکینگ'] },
  { who: GARAGE_GUEST, language: 'en', doors: ['Parking'] },
] as const)('$who reads in "$language": $doors', async ({ who, language, doors }) => {
  setLang(language)
  expect((await hubsOf(who)).map(moduleDisplayName)).toEqual(doors)
})

test('the guest knows their own hours; the family has none', async () => {
  const workingDays = [{ days: 31, start: 480, end: 1200 }]
  expect((await hubsOf(GARAGE_GUEST))[0]?.myHours).toEqual({ 51: [], 52: workingDays })
  expect((await hubsOf(MEMBER))[4]?.myHours).toBeUndefined()
})
