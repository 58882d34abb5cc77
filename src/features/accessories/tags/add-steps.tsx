import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { ErrorText } from '@/components/form/error-text'
import { FieldLabel } from '@/components/form/field-label'
import { TextLink } from '@/components/form/text-link'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { doorOf, type NfcDoor, type NfcTag } from '@/services/handover/nfc-tag-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, space, useTheme } from '@/ui/theme'
import { Ending } from '../notes'
import { MAX_TAG_NAME } from './bind-tag'
import { DoorIcon } from './door-icon'
import type { ReadProblem } from './read-tag'

export function ChooseDoor({ doors, onChoose }: { doors: NfcDoor[]; onChoose(door: NfcDoor): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  return (
    <View style={styles.doors}>
      <AppText variant="heading" weight="bold">
        {t('nfc.pick.title')}
      </AppText>
      {doors.map(door => (
        <PressableScale key={door.endpoint.id} role="button" onPress={() => onChoose(door)}>
          <GlassCard style={[styles.door, { flexDirection }]}>
            <DoorIcon kind={door.endpoint.kind} color={c.accent} />
            <AppText weight="semi" numberOfLines={1} style={styles.fill}>
              {door.name}
            </AppText>
          </GlassCard>
        </PressableScale>
      ))}
    </View>
  )
}

interface AwaitTagProps {
  door: NfcDoor
  problem: ReadProblem | undefined
  onRetry(): void
  onCancel(): void
}

export function AwaitTag({ door, problem, onRetry, onCancel }: AwaitTagProps) {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const flexDirection = useRowDir()
  return (
    <View style={styles.tap}>
      <View style={[glassWell(theme, radius.full), styles.well]}>
        <Icon name="card-outline" size={44} color={c.accent} />
      </View>
      <AppText variant="heading" weight="bold" center>
        {t('nfc.tap.title')}
      </AppText>
      <AppText weight="semi" center>
        {t('nfc.opens', { door: door.name })}
      </AppText>
      <AppText color={c.textDim} center>
        {t('nfc.tap.body')}
      </AppText>
      {problem ? (
        <>
          <ErrorText text={t(`nfc.err.${problem}`)} center />
          <Button title={t('nfc.tap.retry')} fullWidth onPress={onRetry} />
        </>
      ) : (
        <View style={[styles.waiting, { flexDirection }]}>
          <ActivityIndicator size="small" color={c.accent} />
          <AppText variant="label" color={c.textDim} role="status">
            {t('nfc.tap.waiting')}
          </AppText>
        </View>
      )}
      <TextLink title={t('nfc.tap.cancel')} onPress={onCancel} />
    </View>
  )
}

interface NameTagProps {
  tag: NfcTag
  /** As it was chosen; its name may have changed since. */
  door: NfcDoor
  name: string
  note: ReactNode
  onName(name: string): void
  onDone(): void
}

export function NameTag({ tag, door, name, note, onName, onDone }: NameTagProps) {
  const { c } = useTheme()
  const { t } = useT()
  const doorName = useStore(({ modules }) => doorOf(tag, modules)?.name) ?? door.name
  return (
    <>
      <Ending
        icon="checkmark-circle"
        color={c.ok}
        title={t('nfc.done.title')}
        body={t('nfc.done.body', { door: doorName })}
      />
      {note}
      <View style={styles.name}>
        <FieldLabel text={t('nfc.done.name')} />
        <AuthField
          value={name}
          onChangeText={onName}
          aria-label={t('nfc.done.name')}
          maxLength={MAX_TAG_NAME}
          returnKeyType="done"
          onSubmitEditing={onDone}
        />
      </View>
      <Button title={t('nfc.done.cta')} fullWidth onPress={onDone} />
    </>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  doors: { gap: space.md },
  door: { alignItems: 'center', gap: space.md, padding: space.lg },
  tap: { alignItems: 'center', gap: space.md, paddingVertical: space.xl },
  well: { width: 96, height: 96, alignItems: 'center', justifyContent: 'center' },
  waiting: { alignItems: 'center', gap: space.sm },
  name: { gap: space.sm },
})
