import { type Ref, useState } from 'react'
import {
  Pressable,
  StyleSheet,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  View,
} from 'react-native'
import { isolate } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { fieldRestingBorder } from './field-contrast'
import { Icon } from './icon'
import { fontFamily, glassSurface, radius, space, type Theme, useTheme } from './theme'

interface AuthFieldProps extends TextInputProps {
  ref?: Ref<TextInputInstance>
  /** Top margin. */
  mt?: number
  /** Masks the text and adds an eye that shows it. */
  revealable?: boolean
  invalid?: boolean
}

/** Colour of whatever has the focus. */
export const focusColor = ({ dark, c, g }: Theme) => (dark ? g.hiTint : c.accent)

function border(theme: Theme, focused: boolean, invalid: boolean) {
  if (focused) return { borderWidth: 1.5, borderColor: focusColor(theme) }
  if (invalid) return { borderWidth: 1.5, borderColor: theme.c.danger }
  return { borderWidth: 1, borderColor: fieldRestingBorder(theme) }
}

/** Browsers do this by themselves. Android keeps the line breaks of a pasted text, and shows them as blanks. */
const inOneLine = (text: string) => text.replace(/^[\r\n]+|[\r\n]+$/g, '').replace(/[\r\n]+/g, ' ')

/** The app's one-line text field. */
export function AuthField({
  mt = 0,
  revealable = false,
  invalid = false,
  secureTextEntry,
  placeholder,
  style,
  onChangeText,
  onFocus,
  onBlur,
  ...input
}: AuthFieldProps) {
  const theme = useTheme()
  const { isRTL } = useT()
  const [focused, setFocused] = useState(false)
  const [revealed, setRevealed] = useState(false)
  const field = (
    <TextInput
      placeholderTextColor={theme.c.textFaint}
      cursorColor={theme.c.accent}
      selectionHandleColor={theme.c.accent}
      // An empty field in a browser runs from left to right: "…" would stand before a Persian text.
      placeholder={isRTL && placeholder ? isolate(placeholder) : placeholder}
      {...input}
      {...(invalid && { 'aria-invalid': true })}
      // Keyboards learn from ordinary text.
      {...(revealable && revealed && { keyboardType: 'visible-password' })}
      secureTextEntry={revealable ? !revealed : secureTextEntry}
      onChangeText={text => onChangeText?.(inOneLine(text))}
      onFocus={event => {
        setFocused(true)
        onFocus?.(event)
      }}
      onBlur={event => {
        setFocused(false)
        onBlur?.(event)
      }}
      style={[
        glassSurface(theme, radius.field),
        styles.field,
        { color: theme.c.text, marginTop: revealable ? 0 : mt },
        isRTL ? styles.persian : styles.latin,
        revealable && (isRTL ? styles.eyeLeft : styles.eyeRight),
        border(theme, focused, invalid),
        style,
      ]}
    />
  )
  if (!revealable) return field
  return (
    <View style={{ marginTop: mt }}>
      {field}
      <Eye open={revealed} side={isRTL ? 'left' : 'right'} onPress={() => setRevealed(!revealed)} />
    </View>
  )
}

function Eye({ open, side, onPress }: { open: boolean; side: 'left' | 'right'; onPress(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <Pressable
      role="button"
      aria-label={t(open ? 'login.hidePassword' : 'login.showPassword')}
      hitSlop={10}
      onPress={onPress}
      style={[styles.eye, { [side]: 0 }]}
    >
      <Icon name={open ? 'eye-off-outline' : 'eye-outline'} size={20} color={c.textFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  field: {
    // Without it a browser draws the field under the glass that it stands on.
    position: 'relative',
    height: 46,
    paddingHorizontal: 14,
    paddingVertical: 0,
    fontSize: 15,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  latin: { fontFamily: fontFamily.body, textAlign: 'left' },
  persian: { fontFamily: fontFamily.faBody, textAlign: 'right' },
  // Room for the eye.
  eyeLeft: { paddingLeft: 48 },
  eyeRight: { paddingRight: 48 },
  eye: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    justifyContent: 'center',
    paddingHorizontal: space.md,
  },
})
