// Prints the functions that a JavaScript engine has built in; engine.ts says when `hermes-lacks.txt` has to be renewed
// with it. It has no imports, since it also runs in a bare Hermes.

const ROOTS = `Array ArrayBuffer Atomics BigInt DataView Date Error FinalizationRegistry Function Intl Iterator JSON Map
  Math Number Object Promise Proxy Reflect RegExp Set String Symbol WeakMap WeakRef WeakSet`
/** The second one is there for debuggers. */
const LEFT_OUT = ['constructor', 'prepareStackTrace']
const found = []
const seen = [globalThis, Object.prototype]

function list(path, value) {
  if (value === null || !/function|object/.test(typeof value)) return
  if (!path.endsWith('.prototype')) found.push(path)
  if (seen.includes(value)) return
  seen.push(value)
  for (const name of Object.getOwnPropertyNames(value))
    if (!LEFT_OUT.includes(name)) list(`${path}.${name}`, Object.getOwnPropertyDescriptor(value, name)?.value)
}

for (const name of ROOTS.split(/\s+/)) list(name, globalThis[name])
list('TypedArray', Object.getPrototypeOf(Uint8Array))
const write = globalThis.print ?? console.log
write(found.sort().join('\n'))
