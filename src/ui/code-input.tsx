import { useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { onlyDigits } from '@/lib/ascii-digits'
import { AppText } from './app-text'
import { focusColor } from './auth-field'
import { fieldRestingBorder } from './field-contrast'
import { fontFamily, glassSurface, radius, useTheme } from './theme'

interface CodeInputProps {
  value: string
  /** Gets ASCII digits only, at most `length` of them. */
  onChange(code: string): void
  length?: number
  /** Top margin. */
  mt?: number
  /** Shows dots, and keeps the code away from autofill. */
  secret?: boolean
  'aria-label'?: string
}

/** A row of digit boxes over one hidden text input, so that typing, pasting and SMS autofill all work. */
export function CodeInput({ value, onChange, length = 5, mt = 0, secret = false, ...label }: CodeInputProps) {
  const theme = useTheme()
  const [focused, setFocused] = useState(false)
  const active = focused && value.length < length ? value.length : -1
  return (
    <View style={[styles.row, { marginTop: mt }]}>
      {Array.from({ length }, (_, at) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a box is its place
          key={at}
          aria-hidden
          style={[
            glassSurface(theme, radius.field),
            styles.box,
            { borderWidth: 1, borderColor: fieldRestingBorder(theme) },
            at === active && { borderWidth: 1.5, borderColor: focusColor(theme) },
          ]}
        >
          <AppText weight="bold" center style={styles.digit}>
            {secret && value[at] ? '•' : value[at]}
          </AppText>
        </View>
      ))}
      <TextInput
        {...label}
        value={value}
        // No `maxLength`: it would cut a pasted "123 45" before its blank is dropped.
        onChangeText={text => onChange(onlyDigits(text).slice(0, length))}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        autoFocus
        // Not `caretHidden`: Android would offer no "Paste".
        cursorColor="transparent"
        selectionHandleColor="transparent"
        keyboardType="number-pad"
        secureTextEntry={secret}
        autoComplete={secret ? 'off' : 'one-time-code'}
        textContentType={secret ? 'none' : 'oneTimeCode'}
        importantForAutofill={secret ? 'no' : 'yes'}
        style={styles.input}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  // Not by `useRowDir`: the first digit is the leftmost in every language.
  row: { flexDirection: 'row', justifyContent: 'center', gap: 10 },
  box: { flex: 1, maxWidth: 48, height: 54, alignItems: 'center', justifyContent: 'center' },
  digit: { fontFamily: fontFamily.bodyBold, fontSize: 22, lineHeight: 30 },
  input: {
    ...StyleSheet.absoluteFill,
    opacity: 0.02,
    // Any touch lands behind the text, so what is typed goes to its end.
    fontSize: 1,
    textAlign: 'left',
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
})
