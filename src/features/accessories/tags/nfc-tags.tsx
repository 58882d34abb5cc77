import { useEffect, useRef, useState } from 'react'
import { type ScrollViewInstance, StyleSheet } from 'react-native'
import {
  NFC_TAGS_SUPPORTED,
  nfcLaunchAllowed,
  nfcOpenLaunchSetting,
  nfcOpenSettings,
  nfcStatus,
} from '@/core/keys/native-unlock'
import { isTester, useAuthUser } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { useOnArrival } from '@/navigation/arrival'
import { usePageBackPress } from '@/navigation/back-press'
import { useGoBack } from '@/navigation/go-back'
import { facts } from '@/platform'
import { type NfcDoor, type NfcTag, nfcDoors, useNfcTags } from '@/services/handover/nfc-tag-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { WebNativeOnly } from '@/ui/native-only'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'
import { NoteCard } from '../notes'
import { AwaitTag, ChooseDoor, NameTag } from './add-steps'
import { bindTag, renameTag } from './bind-tag'
import { TagList } from './tag-list'
import { useTagReading } from './use-tag-reading'

export const NfcTags = () => (facts.IS_WEB ? <WebNativeOnly /> : <NfcTagsScreen />)

function NfcTagsScreen() {
  const { c } = useTheme()
  const { t } = useT()
  const goBack = useGoBack()
  const user = useAuthUser()
  const nfc = useNfcSystemState()
  const obstacle: TextKey | false =
    (!isTester(user) && 'nfc.notTester') ||
    (!NFC_TAGS_SUPPORTED && 'nfc.needsUpdate') ||
    (nfc.status === 'unsupported' && 'nfc.unsupported')
  if (!obstacle) return <Tags nfc={nfc} />
  return (
    <Screen>
      <DetailHeader title={t('nfc.title')} onBack={goBack} />
      <AppText color={c.textDim} center style={styles.obstacle}>
        {t(obstacle)}
      </AppText>
    </Screen>
  )
}

const readNfcState = () => ({ status: nfcStatus(), launch: nfcLaunchAllowed() })

/** What the phone's settings say of tags, as people find them on each return. */
function useNfcSystemState() {
  const [state, setState] = useState(readNfcState)
  const refresh = () => setState(readNfcState())
  useOnArrival(refresh)
  return { ...state, refresh }
}

type Step =
  | { is: 'list' }
  | { is: 'door' }
  | { is: 'tap'; door: NfcDoor }
  | { is: 'done'; door: NfcDoor; tag: NfcTag; name: string }

const LIST: Step = { is: 'list' }

/** The tags of this phone, and the way to a new one: choose a door, touch the tag, give it a name. */
function Tags({ nfc }: { nfc: ReturnType<typeof useNfcSystemState> }) {
  const { t } = useT()
  const goBack = useGoBack()
  const tags = useNfcTags(state => state.tags)
  const doors = nfcDoors(useStore(state => state.modules))
  const [step, setStep] = useState(LIST)
  const scroll = useRef<ScrollViewInstance>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its top
  useEffect(() => scroll.current?.scrollTo({ y: 0, animated: false }), [step.is])

  const reading = useTagReading(step.is === 'tap', uid => {
    if (step.is !== 'tap') return
    const tag = bindTag(uid, step.door)
    nfc.refresh()
    setStep({ is: 'done', door: step.door, tag, name: tag.name })
  })
  function touch(door: NfcDoor) {
    reading.again()
    setStep({ is: 'tap', door })
  }
  const [onlyDoor, ...others] = doors
  const add = () => (onlyDoor && others.length === 0 ? touch(onlyDoor) : setStep({ is: 'door' }))

  function toList() {
    reading.stop()
    if (step.is === 'done') renameTag(step.tag, step.name)
    setStep(LIST)
  }
  usePageBackPress(step.is !== 'list', toList)

  const launchNote = nfc.launch === 'no' && (
    <NoteFor kind="allow" icon="hand-left-outline" onPress={nfcOpenLaunchSetting} />
  )
  return (
    <Screen scrollRef={scroll} contentStyle={styles.page}>
      <DetailHeader title={t('nfc.title')} onBack={step.is === 'list' ? goBack : toList} />
      {nfc.status === 'off' && step.is !== 'done' && (
        <NoteFor kind="off" icon="warning-outline" onPress={nfcOpenSettings} />
      )}
      {step.is === 'list' && (
        <>
          {tags.length > 0 && launchNote}
          <TagList tags={tags} canAdd={doors.length > 0 && nfc.status === 'on'} onAdd={add} />
        </>
      )}
      {step.is === 'door' && <ChooseDoor doors={doors} onChoose={touch} />}
      {step.is === 'tap' && (
        <AwaitTag door={step.door} problem={reading.problem} onRetry={reading.again} onCancel={toList} />
      )}
      {step.is === 'done' && (
        <NameTag {...step} note={launchNote} onName={name => setStep({ ...step, name })} onDone={toList} />
      )}
    </Screen>
  )
}

interface NoteForProps {
  kind: 'off' | 'allow'
  icon: 'warning-outline' | 'hand-left-outline'
  /** Leads to the phone's setting. */
  onPress(): void
}

/** Something in the phone's settings stands in the way of tags. */
function NoteFor({ kind, icon, onPress }: NoteForProps) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <NoteCard icon={icon} color={c.warm} title={t(`nfc.${kind}.title`)} body={t(`nfc.${kind}.body`)}>
      <Button title={t(`nfc.${kind}.cta`)} fullWidth onPress={() => onPress()} />
    </NoteCard>
  )
}

const styles = StyleSheet.create({
  obstacle: { marginTop: space.xxxl },
  page: { gap: space.lg },
})
