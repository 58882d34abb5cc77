/** What a phone has to load: the code and, beside it, pictures and fonts. */
import { spawnSync } from 'node:child_process'
import { globSync, statSync } from 'node:fs'
import { expect, test } from 'vitest'

const megabytes = (files: string[]) =>
  (files.reduce((sum, file) => sum + statSync(file).size, 0) / 1e6).toFixed(2).padStart(7)

test('size', { timeout: 300_000 }, () => {
  expect(spawnSync('node', ['scripts/build.mjs', 'phone'], { stdio: 'inherit' }).status).toBe(0)
  const code = globSync('build/phone/_expo/static/js/android/*.hbc')
  expect(code).toHaveLength(1)
  console.log(`\nThe phone's bundle\n  code, MB    ${megabytes(code)}`)
  console.log(`  assets, MB  ${megabytes(globSync('build/phone/assets/*'))}`)
})
