import { ast, defineRule, registerDiagnostic } from '@biomejs/runtime/plugin'

/**
 * Hermes, the phone's JavaScript engine, lacks builtins that browsers, Node and the types have. These are the ones with
 * names of their own; `simulator/android/hermes-lacks.txt` has all, and `npm run test:phone` finds who calls them.
 */
const LACKED =
  /(\.(toSorted|fromAsync|formatRange|formatRangeToParts|getFloat16|setFloat16|rawJSON|f16round)|\bRegExp\.escape|\bAtomics\.\w+|\bIntl\.(DisplayNames|DurationFormat|ListFormat|Locale|PluralRules|RelativeTimeFormat|Segmenter|supportedValuesOf))$/

export const hermesHasIt = defineRule({
  query: ast('JS_STATIC_MEMBER_EXPRESSION'),
  run(node) {
    const name = LACKED.exec(node.text.trim())?.[1]
    if (name)
      registerDiagnostic(node, 'error', `The phone’s JavaScript engine has no ${name.replace(/^\./, '')}.`)
  },
})
