import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ExpiryPicker } from '@/components/expiry/expiry-picker'
import { SaveOrCancel } from '@/components/form/save-or-cancel'
import { serverNowMs } from '@/core/session/server-clock'
import { useT } from '@/i18n/lookup'
import { fmtDateL } from '@/i18n/time-texts'
import { DAY_MS, parseTime } from '@/lib/time'
import { useBusy } from '@/lib/use-busy'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { space, useTheme } from '@/ui/theme'
import { SmallLink } from '../small-link'

interface ExtendEditorProps {
  personId: string
  /** What the user calls them. */
  name: string
  moduleId: string
  /** The end that holds, or held. */
  until: string | undefined
  /** When the user's own access ends. */
  cap: Date | undefined
  onClose(): void
}

/** Moves the end of somebody's access to one hub. */
export function ExtendEditor({ personId, name, moduleId, until, cap, onClose }: ExtendEditorProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const { busy, run, edit } = useBusy()
  const capped = (date: Date) => (cap && cap < date ? cap : date)
  const [openedAt] = useState(Date.now)
  const [picked, setPicked] = useState<Date>()
  const [isAsked, setAsked] = useState(false)
  // Another owner may move the end while this one has picked none.
  const current = parseTime(until) ?? 0
  const isAhead = current > openedAt
  const date = capped(picked ?? new Date(isAhead ? current : openedAt + 7 * DAY_MS))

  const setExpiry = (end: Date | null) =>
    run(async () => {
      const { setAccessExpiry, showToast } = useStore.getState()
      if (end && end.getTime() <= serverNowMs()) {
        showToast(t('invite.guestInvalid'))
        return
      }
      await setAccessExpiry(personId, moduleId, end?.toISOString() ?? null)
      onClose()
    })

  return (
    <View style={styles.editor}>
      <ExpiryPicker value={date} onChange={edit(setPicked)} lang={lang} keepsCurrent={isAhead && !picked} />
      {cap && (
        <AppText variant="caption" color={c.textDim}>
          {t('invite.capHint', { date: fmtDateL(cap.getTime(), lang) })}
        </AppText>
      )}
      <SaveOrCancel isSaving={busy} onSave={() => setExpiry(date)} onCancel={onClose} />
      {until && !cap && <SmallLink title={t('user.clearExpiry')} onPress={() => setAsked(true)} />}
      <ConfirmModal
        visible={isAsked}
        title={name}
        message={t('user.clearExpiry.confirm', { name })}
        confirmLabel={t('user.clearExpiry')}
        onClose={() => setAsked(false)}
        onConfirm={() => {
          setAsked(false)
          void setExpiry(null)
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  editor: { gap: space.md, paddingBottom: space.lg },
})
