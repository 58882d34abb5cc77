import { ast, defineRule, registerDiagnostic } from '@biomejs/runtime/plugin'

/**
 * The React Compiler keeps what a component has worked out until its inputs change. So the time must be one of them,
 * and what the compiler can't read costs its speed: it leaves out the whole component, without a word.
 */

const FUNCTION = /^JS_(ARROW_FUNCTION|FUNCTION)_(DECLARATION|EXPRESSION|EXPORT_DEFAULT_DECLARATION)$/
const COMPONENT_OR_HOOK = /^([A-Z]|use[A-Z])/

/** Calls that run their callback at once, so while a component is drawn; others keep it for an event. */
const RUNS_AT_ONCE =
  /(^|\.)(useMemo|useShallow|useSettings|use\w*Store|map|filter|find\w*|some|every|flatMap|reduce|sort|toSorted|forEach)$/

function nameOf(fn) {
  const [, own] = /^(?:export\s+)?(?:default\s+)?(?:async\s+)?function\s+(\w+)/.exec(fn.text.trim()) ?? []
  const [, variable] =
    fn.parent?.kind === 'JS_INITIALIZER_CLAUSE' ? (/^\s*(\w+)/.exec(fn.parent.parent?.text) ?? []) : []
  return own ?? variable
}

/** The call that a function is handed to, if any. */
function receiverOf(fn) {
  const call = fn.parent?.parent?.parent
  return fn.parent?.kind === 'JS_CALL_ARGUMENT_LIST' ? (call?.callee?.text.trim() ?? '') : ''
}

/** Whether this code runs each time that a component is drawn. */
function runsInRender(node) {
  for (const above of node.ancestors()) {
    if (/METHOD|GETTER|SETTER|CONSTRUCTOR/.test(above.kind)) return false
    if (!FUNCTION.test(above.kind)) continue
    const name = nameOf(above)
    if (name) return COMPONENT_OR_HOOK.test(name)
    const receiver = receiverOf(above)
    if (/(^|\.)memo$/.test(receiver)) return true
    if (!RUNS_AT_ONCE.test(receiver)) return false
  }
  return false
}

const isPure = filePath => /(^|\/)src\/(model|protocol)\//.test(filePath)

export const timeIsAnInput = defineRule({
  query: ast('JS_CALL_EXPRESSION', 'JS_NEW_EXPRESSION'),
  run(node, { filePath }) {
    if (!/^(Date\.now\(\)|new Date(\(\))?)$/.test(node.text.trim())) return
    if (isPure(filePath)) registerDiagnostic(node, 'error', 'A rule takes the time as its argument `now`.')
    else if (runsInRender(node))
      registerDiagnostic(
        node,
        'error',
        'This time would stand still. Take it from useNowTick or useMinuteTick.',
      )
  },
})

export const readableForTheCompiler = defineRule({
  query: ast('JS_ASSIGNMENT_EXPRESSION', 'JS_COMPUTED_MEMBER_NAME'),
  run(node) {
    const text = node.text.trim()
    if (node.kind === 'JS_ASSIGNMENT_EXPRESSION' && /^[\w.]+\.value\s*=/.test(text))
      registerDiagnostic(node, 'error', 'Use `.set()`: an assignment keeps the React Compiler out.')
    if (/^\[[^?]+\?[^?.][^:]*:/.test(text) && node.kind === 'JS_COMPUTED_MEMBER_NAME')
      registerDiagnostic(
        node,
        'error',
        'Give this key a name first: a choice here keeps the React Compiler out.',
      )
  },
})
