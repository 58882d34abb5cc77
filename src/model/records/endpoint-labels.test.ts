import { afterEach, expect, test } from 'vitest'
import { useLangStore } from '@/i18n/i18n'
import type { EndpointPlace } from '../doors/places'
import type { EndpointKind } from './endpoint'
import { defaultTagLabel, isAutoLabel, isNamedByOwnPlace, localizeLabel } from './endpoint-labels'

const { setLang, lang } = useLangStore.getState()
afterEach(() => setLang(lang))

const ZWNJ = '\u200c'

test.each<{ stored: string; kind: EndpointKind; place?: EndpointPlace; en: string; fa: string }>([
  { stored: 'parking 02', kind: 'parking', en: 'Parking 2', fa: 'پارکینگ ۲' },
  { stored: `پارکینگ${ZWNJ}۲`, kind: 'parking', en: 'Parking 2', fa: 'پارکینگ ۲' },
  { stored: 'Front door 2', kind: 'entrance', en: 'Entrance 2', fa: 'در ورودی ۲' },
  { stored: 'Device A1B2C3D4', kind: 'parking', en: 'Entrance', fa: 'در ورودی' },
  { stored: 'Parking-2', kind: 'parking', en: 'Parking-2', fa: 'Parking-2' },
  { stored: 'Unit 12', kind: 'entrance', en: 'Unit 12', fa: 'Unit 12' },
  { stored: ' ', kind: 'entrance', place: 'home', en: 'Home', fa: 'خانه' },
  { stored: 'Entrance 3', kind: 'entrance', place: 'shop', en: 'Shop 3', fa: 'مغازه ۳' },
  { stored: 'Window 3', kind: 'sensor', place: 'window', en: 'Window 3', fa: 'پنجره ۳' },
  { stored: 'Garden', kind: 'sensor', place: 'window', en: 'Garden', fa: 'Garden' },
])('"$stored" ($kind, $place) shows as "$en" and "$fa"', ({ stored, kind, place, en, fa }) => {
  setLang('en')
  expect(localizeLabel(stored, kind, place)).toBe(en)
  setLang('fa')
  expect(localizeLabel(stored, kind, place)).toBe(fa)
})

test.each<{ kind: EndpointKind; inUse: string[]; next: string }>([
  { kind: 'parking', inUse: ['Parking', 'Parking 3'], next: 'Parking 2' },
  { kind: 'parking', inUse: ['Parking 2', 'Entrance'], next: 'Parking' },
  { kind: 'car', inUse: ['خودرو', 'خودرو ۲'], next: 'Car 3' },
  { kind: 'entrance', inUse: ['Front Door'], next: 'Entrance 2' },
])('beside $inUse the next $kind is "$next"', ({ kind, inUse, next }) => {
  expect(defaultTagLabel(kind, inUse)).toBe(next)
})

test('a name that a person typed is never taken for an automatic one', () => {
  const door = { id: '1:7', moduleId: '1', endpointId: 7, label: '', action: 0, order: 0 } as const
  expect(['', 'Parking', 'My parking'].map(isAutoLabel)).toEqual([false, true, false])
  expect(isNamedByOwnPlace({ ...door, kind: 'entrance', place: 'shop', storedLabel: 'Parking' })).toBe(true)
  expect(isNamedByOwnPlace({ ...door, kind: 'entrance', storedLabel: 'Parking' })).toBe(false)
  expect(isNamedByOwnPlace({ ...door, kind: 'entrance', storedLabel: 'My door' })).toBe(false)
})
