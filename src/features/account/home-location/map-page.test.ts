import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'
import { expect, test } from 'vitest'
import { mapPage, readMapMessage } from './map-page'

const page = mapPage({
  lat: 35.7,
  lng: 51.4,
  radius: 150,
  interactive: true,
  accent: '#0A5CE8',
  background: '#fff',
  libraryUrl: 'https://map.test/"x',
  tilesUrl: 'https://{s}.test',
  credit: '</script><b>Streets</b>',
})

test('the page runs only the map library that the app was built for', () => {
  const folder = dirname(createRequire(import.meta.url).resolve('leaflet'))
  for (const file of ['leaflet.css', 'leaflet.js']) {
    const digest = createHash('sha256')
      .update(readFileSync(`${folder}/${file}`))
      .digest('base64')
    expect(page).toMatch(new RegExp(`integrity="sha256-${digest.replace(/[+]/g, '\\+')}" (href|src)=`))
  }
})

test('no setting of the build ends the script or the address that it stands in', () => {
  expect(page).not.toContain('</script><b>')
  expect(page).not.toContain('/"x')
})

test.each([
  ['{"lat":35.7,"lng":51.4}', { lat: 35.7, lng: 51.4 }],
  ['{"open":"https://map.test/thanks"}', { open: 'https://map.test/thanks' }],
  ['{"open":"intent://x"}', undefined],
  ['{"lat":95,"lng":51.4}', undefined],
  ['{"lat":"35","lng":51.4}', undefined],
  ['null', undefined],
  ['no JSON', undefined],
])('a message of %s tells %o', (text, told) => expect(readMapMessage(text)).toEqual(told))
