import { readFileSync } from 'node:fs'
import { createRequire, SourceMap } from 'node:module'
import vm from 'node:vm'
import { test } from 'vitest'
import type { Gap } from '../../simulator/android/engine.ts'
import { readNativePackages } from '../../simulator/android/packages.ts'
import { createPhone, type InstalledPhone } from '../../simulator/android/phone.ts'

const FOLDER = 'build/phone-test'
const { fileMetadata } = JSON.parse(readFileSync(`${FOLDER}/metadata.json`, 'utf8'))
export const BUNDLE = `${FOLDER}/${fileMetadata.android.bundle}`

const require = createRequire(import.meta.url)
const installation = {
  bundle: new vm.Script(readFileSync(BUNDLE, 'utf8'), { filename: 'bundle.js' }),
  config: require('expo/config').getConfig(process.cwd()).exp,
  native: readNativePackages(),
}

/** A test with a phone of its own. It fails as well when the app catches or reports an error meanwhile. */
export const onPhone = (name: string, run: (phone: InstalledPhone) => Promise<void>) =>
  test(name, async () => {
    const phone = createPhone(installation)
    const hear = (error: unknown) => void phone.errors.push(error)
    process.on('unhandledRejection', hear)
    try {
      await run(phone)
    } catch (error) {
      hear(error)
    } finally {
      process.off('unhandledRejection', hear)
    }
    if (phone.errors.length > 0) throw explain(phone.errors[0] as Error, phone.gaps)
  })

let map: SourceMap | undefined

/** Where in the app's own code something happened. */
function placeOf(stack = '') {
  const worklet = / (\w+) \(worklet:/.exec(stack)?.[1]
  if (worklet) return ` in the worklet ${worklet}`
  for (const [, line, column] of stack.matchAll(/bundle\.js:(\d+):(\d+)/g)) {
    map ??= new SourceMap(JSON.parse(readFileSync(`${BUNDLE}.map`, 'utf8')))
    const origin = map.findOrigin(Number(line), Number(column))
    if (!('fileName' in origin) || origin.fileName.includes('node_modules')) continue
    return ` at ${origin.fileName.replace(process.cwd(), '').slice(1)}:${origin.lineNumber}`
  }
  return ''
}

function explain(error: Error, gaps: Gap[]) {
  const place = placeOf(error.stack)
  const gap = gaps.find(({ builtin, stack }) => {
    const name = builtin.split('.').pop()!
    return placeOf(stack) || error.message.includes(`${name} is not`)
  })
  if (gap) return new Error(`Hermes has no ${gap.builtin}, used${placeOf(gap.stack)}: ${error.message}`)
  return place ? new Error(`${error.message}${place}`, { cause: error }) : error
}
