import { ast, defineRule, registerDiagnostic } from '@biomejs/runtime/plugin'

/** The rooms of docs/architecture.md. Each may import only those that stand after it. */
const ROOMS = [
  'routes',
  'shell',
  'features',
  'services',
  'components',
  'store',
  'ble',
  'core',
  'model',
  'protocol',
  'ui',
  'navigation',
  'settings',
  'i18n',
  'lib',
  'platform',
]

/** The folders of the device store. Each may import only those that stand before it. */
const DEVICE_STORE = ['base', 'doors', 'hubs', 'load', 'roads', 'people']

const NATIVE =
  /^(@sentry|@react-native-(async-storage|community)|react-native-(ble-plx|safe-area-context|webview)|expo-(application|constants|device|haptics|intent-launcher|keep-awake|linking|local-authentication|localization|location|notifications|secure-store|splash-screen|system-ui|task-manager|updates))(\/|$)/

/** Each offers a whole subject to tests, the gallery and `npm run bench`, and holds nothing itself. */
const INDEXES = [
  'ble/ble-index',
  'ble/ble-link',
  'components/device/DeviceGlass',
  'components/device/grid/ArrangeGrid',
  'core/api/api-client',
  'core/update-policy',
  'i18n/i18n',
  'i18n/phone-and-errors',
  'model/access-hours',
  'model/people-rules',
  'protocol/lock-protocol',
  'ui/glass',
  'ui/ui',
]

const isIndex = path => INDEXES.includes(path?.replace(/(\/index)?(\.ts)?$/, ''))

/** Needs nothing itself, so every room may use it. */
const FREE = ['lib/serializer']

/** The path below `src/` that an import of the file at `path` leads to, if it does. */
function target(path, source) {
  if (source.startsWith('@/')) return source.slice(2)
  if (!source.startsWith('.')) return undefined
  const steps = path.split('/').slice(0, -1)
  for (const step of source.split('/')) {
    if (step === '..') steps.pop()
    else if (step !== '.') steps.push(step)
  }
  return steps.join('/')
}

/** `path` is that of the importing file below `src/`; a peer of the simulated world has none. */
function objection(path, source) {
  if (!path)
    return source.startsWith('@/') && !/^@\/platform(\/|$)/.test(source)
      ? 'A simulated peer has its own parser and tables: shared code would share its mistakes.'
      : undefined

  const [room, area] = path.split('/')
  const wanted = target(path, source)
  if (FREE.includes(wanted)) return undefined
  if (isIndex(wanted) && !isIndex(path))
    return 'Import the file that holds it: this one only passes things on.'
  const [imported, importedArea] = wanted?.split('/') ?? []
  if (/(^|\/)simulator(\/|$)/.test(source))
    return 'The app knows nothing of the simulated world; ask @/platform.'
  if (room !== 'platform' && NATIVE.test(source)) return 'Use @/platform: it also runs in the browser.'
  if (['model', 'protocol'].includes(room) && /^(react|react-native|zustand|axios)(\/|$)/.test(source))
    return `${room}/ holds plain functions.`
  if (imported && ROOMS.indexOf(imported) < ROOMS.indexOf(room))
    return `${room}/ may only import rooms below it (docs/architecture.md). Offer a slot that the higher room fills.`
  const [part, importedPart] = [path, target(path, source) ?? ''].map(file =>
    DEVICE_STORE.indexOf(/^store\/device\/(.+?)\//.exec(file)?.[1]),
  )
  if (part >= 0 && importedPart > part)
    return `Of the device store's folders each imports only those before it: ${DEVICE_STORE.join(', ')}.`
  if (room === 'features' && imported === 'features' && area !== importedArea)
    return 'No feature imports another: what two share lies in components/ or model/.'
  return undefined
}

export const rooms = defineRule({
  query: ast('JS_MODULE_SOURCE', 'JS_IMPORT_CALL_EXPRESSION'),
  run(node, { filePath }) {
    const path = /.*\/src\/(.+)/.exec(`/${filePath}`)?.[1]
    const source = /['"](.+?)['"]/.exec(node.text)?.[1] ?? ''
    const message = objection(path, source)
    if (message) registerDiagnostic(node, 'error', message)
  },
})
