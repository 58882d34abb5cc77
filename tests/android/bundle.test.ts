import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { BUNDLE } from './on-phone.ts'

const COMPILERS: Record<string, string> = {
  linux: 'linux64-bin/hermesc',
  darwin: 'osx-bin/hermesc',
  win32: 'win64-bin/hermesc.exe',
}

test('Hermes can read the bundle', () => {
  const compiler = `node_modules/hermes-compiler/hermesc/${COMPILERS[process.platform]}`
  // Only reads it: to translate all of it would take much longer.
  const { status, stderr, error } = spawnSync(compiler, ['-w', '-dump-transformed-ast', BUNDLE], {
    stdio: ['ignore', 'ignore', 'pipe'],
    encoding: 'utf8',
  })
  expect(error ?? stderr.slice(0, 2000)).toBe('')
  expect(status).toBe(0)
})

test('the phone carries nothing of the simulated world', () => {
  const map: { sections: { map: { sources: string[] } }[] } = JSON.parse(
    readFileSync(`${BUNDLE}.map`, 'utf8'),
  )
  const sources = map.sections.flatMap(section => section.map.sources)
  expect(sources).toContainEqual(expect.stringMatching(/^\/?src\/entry/))
  expect(sources.filter(source => /^\/?simulator\//.test(source))).toEqual([])
})
