import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { RowsCard, Ruled } from '@/components/rows/section'
import { applyOta, checkForUpdate, type UpdateCheck } from '@/core/update-policy/bundle'
import { currentVersion, evaluatePolicy } from '@/core/update-policy/policy'
import { MANUAL_DOWNLOAD_URL, openUpdateUrl } from '@/core/update-policy/store-link'
import { inDigits } from '@/i18n/digits'
import { apiErrorMessage } from '@/i18n/error-texts'
import { useT } from '@/i18n/lookup'
import { httpStatusOf } from '@/lib/http-failure'
import { useBusy } from '@/lib/use-busy'
import { useGoBack } from '@/navigation/go-back'
import { systemPages } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import type { VersionPair } from '@/settings/version-policy'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { MirroredRow } from '@/ui/mirrored-row'
import { AppModal } from '@/ui/overlays/app-modal'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'

/** Tells which version runs, looks for a newer one, and starts it. */
export function AppUpdateScreen() {
  const { c } = useTheme()
  const { t } = useT()
  const { busy, run } = useBusy()
  const [result, setResult] = useState<UpdateCheck>()
  const [isReady, setReady] = useState(false)

  const check = () =>
    run(async () => {
      try {
        const found = await checkForUpdate()
        setResult(found)
        setReady(found.kind === 'ota-ready')
      } catch (failure) {
        const hasAnswer = httpStatusOf(failure) !== undefined
        const reason = t(hasAnswer ? 'update.err.server' : 'update.err.offline')
        useStore.getState().showToast(apiErrorMessage(failure, reason))
      }
    })
  useOnce(check)

  return (
    <Screen>
      <DetailHeader title={t('update.check')} onBack={useGoBack()} />
      <Versions />
      <View style={styles.actions}>
        {result?.kind === 'store' ? (
          <>
            <Button title={t('update.open')} fullWidth onPress={() => open(openUpdateUrl(result.url))} />
            <Button
              title={t('update.manual')}
              variant="ghost"
              fullWidth
              onPress={() => open(systemPages.openUrl(MANUAL_DOWNLOAD_URL))}
            />
          </>
        ) : (
          <>
            {result?.kind === 'uptodate' && (
              <AppText color={c.textDim} center role="status">
                {t('update.latestAlready')}
              </AppText>
            )}
            <Button
              title={t('update.checkAgain')}
              variant="secondary"
              fullWidth
              loading={busy}
              onPress={check}
            />
          </>
        )}
      </View>
      <AppModal
        visible={isReady}
        onRequestClose={() => setReady(false)}
        aria-label={t('update.readyTitle')}
        style={{ gap: space.sm }}
        actions={
          <View style={{ gap: space.sm }}>
            <Button title={t('update.restart')} onPress={() => open(applyOta())} />
            <Button title={t('common.cancel')} variant="ghost" onPress={() => setReady(false)} />
          </View>
        }
      >
        <AppText variant="heading" weight="bold" center>
          {t('update.readyTitle')}
        </AppText>
        <AppText color={c.textDim} center>
          {t('update.readyBody')}
        </AppText>
      </AppModal>
    </Screen>
  )
}

/** Where a link can't be opened, the other button may help. */
const open = (opening: Promise<unknown>) => void opening.catch(() => {})

/** A page that comes back from behind the lock screen has been opened before. */
function useOnce(run: () => void) {
  const isDone = useRef(false)
  const first = useEffectEvent(run)
  useEffect(() => {
    if (isDone.current) return
    isDone.current = true
    first()
  }, [])
}

function Versions() {
  const { c } = useTheme()
  const { t } = useT()
  const { latest, notes } = evaluatePolicy(useSettings(settings => settings.lastPolicy))
  return (
    <RowsCard>
      <VersionRow label={t('update.current')} version={currentVersion} />
      <VersionRow label={t('update.latest')} version={latest} />
      {notes !== '' && (
        <Ruled style={styles.notes}>
          <AppText variant="caption" color={c.textDim}>
            {t('update.notes')}
          </AppText>
          <AppText>{notes}</AppText>
        </Ruled>
      )}
    </RowsCard>
  )
}

function VersionRow({ label, version: { version, build } }: { label: string; version: VersionPair }) {
  const { c } = useTheme()
  const { lang } = useT()
  const text = build ? `${version} (${build})` : version
  return (
    <MirroredRow as={Ruled} style={styles.row}>
      <AppText color={c.textDim} style={styles.label}>
        {label}
      </AppText>
      <AppText weight="semi">{version ? inDigits(text, lang) : '—'}</AppText>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  actions: { gap: space.md, marginTop: space.xl },
  row: { alignItems: 'center', gap: space.md, minHeight: 52, paddingVertical: space.sm },
  label: { flex: 1 },
  notes: { gap: space.xs, paddingVertical: space.md },
})
