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
  'settings',
  'i18n',
  'lib',
  'platform',
]

const NATIVE =
  /^(@sentry|@react-native-(async-storage|community)|react-native-(ble-plx|safe-area-context|webview)|expo-(application|constants|device|haptics|intent-launcher|keep-awake|linking|local-authentication|localization|location|notifications|secure-store|splash-screen|system-ui|task-manager|updates))(\/|$)/

function objection(room, source) {
  const imported = /^@\/(\w+)/.exec(source)?.[1]
  if (room === 'simulator')
    return imported && imported !== 'platform'
      ? 'A simulated peer has its own parser and tables: shared code would share its mistakes.'
      : undefined

  if (/(^|\/)simulator(\/|$)/.test(source))
    return 'The app knows nothing of the simulated world; ask @/platform.'
  if (room !== 'platform' && NATIVE.test(source)) return 'Use @/platform: it also runs in the browser.'
  if (['model', 'protocol'].includes(room) && /^(react|react-native|zustand|axios)(\/|$)/.test(source))
    return `${room}/ holds plain functions.`
  if (imported && ROOMS.indexOf(imported) < ROOMS.indexOf(room))
    return `${room}/ may only import rooms below it (docs/architecture.md). Offer a slot that the higher room fills.`
  return undefined
}

export const rooms = defineRule({
  query: ast('JS_MODULE_SOURCE', 'JS_IMPORT_CALL_EXPRESSION'),
  run(node, { filePath }) {
    const [, room = 'simulator'] = /.*\/(?:src\/(\w+)|simulator)\//.exec(`/${filePath}`) ?? []
    const source = /['"](.+?)['"]/.exec(node.text)?.[1] ?? ''
    const message = objection(room, source)
    if (message) registerDiagnostic(node, 'error', message)
  },
})
