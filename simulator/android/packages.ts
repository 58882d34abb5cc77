/**
 * Reads from the installed packages' own sources which native modules an Android build gets and which functions they
 * have, so that the app meets no more here than on a phone.
 */
import { execFileSync } from 'node:child_process'
import { globSync, readFileSync } from 'node:fs'
import path from 'node:path'

/** Name → whether it answers with a promise. */
type Functions = Map<string, boolean>

export interface NativePackages {
  expo: Record<string, { functions: Functions; classes: string[] }>
  reactNative: Record<string, Functions>
  /** Those of community packages. */
  community: Record<string, Functions>
}

/** Asks the tool by which Gradle finds the packages, too. */
function autolinking(command: string) {
  const tool = 'node_modules/expo-modules-autolinking/bin/expo-modules-autolinking.js'
  return JSON.parse(
    execFileSync(process.execPath, [tool, command, '--platform', 'android', '--json'], {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }),
  )
}

const read = (folder: string, pattern: string) =>
  globSync(pattern, {
    cwd: folder,
    exclude: file => /(^|\/)(node_modules|__tests__|build|lib|dist)$/.test(file),
  })
    .map(file => readFileSync(path.join(folder, file), 'utf8'))
    .map(text => text.replace(/\/\*[\s\S]*?\*\/|^\s*\/\/.*$/gm, ''))

function expoModules(): NativePackages['expo'] {
  const found: NativePackages['expo'] = {}
  const packages: { projects?: { sourceDir: string }[] }[] = autolinking('resolve').modules
  for (const { sourceDir } of packages.flatMap(({ projects }) => projects ?? []))
    for (const source of read(sourceDir, 'src/main/**/*.kt')) {
      const annotated = /@ExpoModule\("(\w+)"\)/.exec(source)?.[1]
      const defined = /ModuleDefinition\s*\{[\s\S]*?\bName\(\s*("?\w+"?)/.exec(source)?.[1]
      if (!annotated && !defined) continue
      const constant = (name: string) =>
        new RegExp(`const val ${name}\\b.*= "(\\w+)"`).exec(source)?.[1] ?? name
      const text = (word: string) => (word.startsWith('"') ? word.slice(1, -1) : constant(word))
      const functions: Functions = new Map()
      for (const [, suspend, name] of source.matchAll(/@JS\b[^{=]*?\b(suspend )?fun (\w+)/g))
        functions.set(name!, Boolean(suspend))
      for (const [, kind, name] of source.matchAll(/\b(\w*Function)(?:<[^>]*>)?\(\s*("?\w+"?)/g))
        functions.set(text(name!), kind !== 'Function')
      const classes = [...source.matchAll(/\bClass(?:<[^>]*>)?\s*\(\s*"?(\w+)/g)].map(([, name]) => name!)
      found[annotated ?? text(defined!)] = { functions, classes }
    }
  return found
}

/** What a module's interface in JavaScript promises; Gradle generates the native one from it. */
function specified(sources: string[], found: Record<string, Functions>) {
  for (const source of sources) {
    const name = /TurboModuleRegistry\s*\.\s*get\w*\s*(?:<[^>]*>)?\(\s*'(\w+)'/.exec(source)?.[1]
    const spec = /interface Spec extends TurboModule\s*\{([\s\S]*?)\n\}/.exec(source)?.[1]
    if (!name || spec === undefined) continue
    found[name] ??= new Map()
    for (const [, member, rest] of spec.matchAll(
      /^ {2}(?:\+|readonly )?(\w+)\??(?=:?\s*\()([\s\S]*?)(?=^ {2}\S|$(?![\s\S]))/gm,
    ))
      found[name].set(member!, /\)\s*(?:=>|:)\s*Promise\b/.test(rest!))
  }
}

/** Modules in the old style have their functions marked in Java or Kotlin. */
function marked(sources: string[], found: Record<string, Functions>) {
  for (const source of sources) {
    const name = /\bNAME\b[^=\n]*=\s*"(\w+)"/.exec(source)?.[1]
    const functions = [...source.matchAll(/@ReactMethod(?:\([^)]*\))?[^(]*?\b(\w+)\s*\(([^)]*)\)/g)]
    if (!name || functions.length === 0) continue
    found[name] ??= new Map()
    for (const [, member, given] of functions) found[name].set(member!, /\bPromise\b/.test(given!))
  }
}

export function readNativePackages(): NativePackages {
  const reactNative = {}
  const community = {}
  specified(read('node_modules/react-native', '{src/private,Libraries}/**/Native*.js'), reactNative)
  const { dependencies }: { dependencies: Record<string, { root: string }> } =
    autolinking('react-native-config')
  for (const { root } of Object.values(dependencies)) {
    specified(read(root, 'src/**/Native*.{js,ts}'), community)
    marked(read(root, 'android/src/**/*.{java,kt}'), community)
  }
  const found = { expo: expoModules(), reactNative, community }
  for (const [kind, modules] of Object.entries(found))
    if (Object.keys(modules).length === 0)
      throw new Error(`No native module of the kind "${kind}" was found: their sources look different now`)
  return found
}
