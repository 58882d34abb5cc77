/*
 * Joins a text field to its error message: one optional `problem` both marks the field invalid and
 * adds a line below it. The line is exported too, for problems shown without such a field.
 */
import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AuthField } from '@/ui/auth-field'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'
import { ErrorText } from './error-text'

/** A text field of the form, with what is wrong below it. */
export function EntryField({ problem, ...field }: Parameters<typeof AuthField>[0] & { problem?: string }) {
  // Only `undefined` means no problem; an empty string would still mark the field. `invalid`
  // follows the spread, so it overrides one passed by the caller.
  return (
    <>
      <AuthField {...field} invalid={problem !== undefined} />
      {problem !== undefined && <ProblemLine text={problem} />}
    </>
  )
}

export function ProblemLine({ text }: { text: string }) {
  const { c } = useTheme()
  return (
    <View style={[styles.problem, { flexDirection: useRowDir() }]}>
      <Icon name="information-circle-outline" size={16} color={c.danger} />
      <ErrorText text={text} style={styles.text} />
    </View>
  )
}

const styles = StyleSheet.create({
  problem: { alignItems: 'center', gap: space.xs },
  text: { flex: 1 },
})
