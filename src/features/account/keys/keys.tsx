import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { RowsCard, Ruled, SectionNote } from '@/components/rows/section'
import { devicesAPI } from '@/core/api/devices'
import { retryOnce } from '@/core/api/retry-once'
import type { PhoneKey } from '@/core/api/unlocking'
import { ensureUnlockKey, exportPublicKeyRaw, subscribeUnlockKeyChanges } from '@/core/keys/unlock-key'
import { currentSession } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { fmtDateL } from '@/i18n/time-texts'
import { bytesToHex } from '@/lib/bytes'
import { httpStatusOf } from '@/lib/http-failure'
import { newestOf } from '@/lib/newest'
import { useBusy } from '@/lib/use-busy'
import { useOnArrival } from '@/navigation/arrival'
import { useGoBack } from '@/navigation/go-back'
import { useSettings } from '@/settings/settings-store'
import { bringToHubsNear, expectNewAllowlist } from '@/store/device/hubs/allowlists'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { DetailHeader } from '@/ui/detail-header'
import { LockGlyph } from '@/ui/glyphs'
import { Card } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { PressableScale } from '@/ui/pressable-scale'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'

type List = { kind: 'loading' | 'offline' | 'unsupported' } | { kind: 'ready'; keys: PhoneKey[] }

const NOT_FOUND = 404

/** The phones whose keys open this account's doors. Whoever has lost one takes its key away. */
export function Keys() {
  const { t } = useT()
  const hasAppLock = useSettings(settings => settings.appLock)
  const { list, ownKey, load } = useKeys()
  const [chosen, setChosen] = useState<PhoneKey>()
  const { busy, run } = useBusy()

  const revoke = ({ key_hash }: PhoneKey) =>
    run(async () => {
      setChosen(undefined)
      const { showToast, modules } = useStore.getState()
      const session = currentSession()
      const failure = await retryOnce(() => devicesAPI.revokeKey(key_hash)).then(
        () => undefined,
        error => error,
      )
      if (session !== currentSession()) return undefined
      // A key that is gone was revoked before, perhaps by a request whose answer was lost.
      if (failure !== undefined && httpStatusOf(failure) !== NOT_FOUND) {
        showToast(t('common.error.generic'))
        return undefined
      }
      showToast(t('keys.revoked'))
      // The hubs obey the phone until they have their new lists.
      for (const module of modules) expectNewAllowlist(useStore, module)
      bringToHubsNear(useStore, modules)
      void load()
    })

  return (
    <Screen>
      <DetailHeader title={t('keys.title')} onBack={useGoBack()} />
      <SectionNote variant="label" style={styles.caption}>
        {t(hasAppLock ? 'keys.appLockOn' : 'keys.appLockOff')}
      </SectionNote>
      {list.kind === 'loading' && <SectionNote variant="body">{t('common.loading')}</SectionNote>}
      {list.kind === 'unsupported' && (
        <Card>
          <AppText>{t('keys.unavailable')}</AppText>
        </Card>
      )}
      {list.kind === 'offline' && (
        <Card style={styles.offline}>
          <AppText role="alert">{t('keys.offline')}</AppText>
          <Button title={t('common.tryAgain')} variant="secondary" onPress={() => void load()} />
        </Card>
      )}
      {list.kind === 'ready' &&
        (list.keys.length === 0 ? (
          <SectionNote variant="body">{t('keys.empty')}</SectionNote>
        ) : (
          <RowsCard>
            {list.keys.map(key => (
              <KeyRow
                key={key.key_hash}
                phone={key}
                isOwn={key.public_key.toLowerCase() === ownKey}
                isRevoking={busy}
                onRevoke={() => setChosen(key)}
              />
            ))}
          </RowsCard>
        ))}
      <ConfirmModal
        visible={chosen !== undefined}
        onClose={() => setChosen(undefined)}
        title={t('keys.revoke')}
        message={t('keys.revokeConfirm', { name: chosen?.label || t('keys.unnamed') })}
        confirmLabel={t('keys.revoke')}
        destructive
        onConfirm={() => chosen && revoke(chosen)}
      />
    </Screen>
  )
}

function useKeys() {
  const isFocused = useIsFocused()
  const [list, setList] = useState<List>({ kind: 'loading' })
  const [ownKey, setOwnKey] = useState<string>()
  const [newLoad] = useState(newestOf)

  async function load() {
    ensureUnlockKey()
      .then(exportPublicKeyRaw)
      .then(
        key => setOwnKey(bytesToHex(key)),
        () => {},
      )
    setList({ kind: 'loading' })
    const isNewest = newLoad()
    const answer = await devicesAPI.listKeys().then(
      (keys): List => ({ kind: 'ready', keys }),
      (failure): List => ({ kind: httpStatusOf(failure) === NOT_FOUND ? 'unsupported' : 'offline' }),
    )
    if (isNewest()) setList(answer)
  }
  useOnArrival(() => void load())
  const follow = useEffectEvent(() => void load())
  useEffect(() => (isFocused ? subscribeUnlockKeyChanges(() => follow()) : undefined), [isFocused])
  return { list, ownKey, load }
}

interface KeyRowProps {
  phone: PhoneKey
  isOwn: boolean
  /** This key or another: they go one at a time. */
  isRevoking: boolean
  onRevoke(): void
}

function KeyRow({ phone: { label, created_at }, isOwn, isRevoking, onRevoke }: KeyRowProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const name = label || t('keys.unnamed')
  return (
    <MirroredRow as={Ruled} style={styles.row}>
      <View style={[styles.tile, { backgroundColor: c.accentSoft }]}>
        <LockGlyph size={18} color={c.accent} />
      </View>
      <View style={styles.text}>
        <MirroredRow style={styles.name}>
          <AppText weight="semi" style={styles.label}>
            {name}
          </AppText>
          {isOwn && <Chip size="sm" active label={t('keys.thisDevice')} />}
        </MirroredRow>
        <AppText variant="caption" color={c.textFaint}>
          {`${t('keys.added')} ${fmtDateL(created_at, lang)}`}
        </AppText>
      </View>
      {!isOwn && (
        <PressableScale
          role="button"
          aria-label={`${t('keys.revoke')}: ${name}`}
          hitSlop={12}
          disabled={isRevoking}
          onPress={onRevoke}
        >
          <AppText variant="label" weight="bold" color={c.danger}>
            {t('keys.revoke')}
          </AppText>
        </PressableScale>
      )}
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  caption: { marginBottom: space.lg },
  offline: { gap: space.md },
  row: { alignItems: 'center', gap: space.md, paddingVertical: space.md },
  tile: { width: 36, height: 36, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, gap: 2 },
  name: { alignItems: 'center', flexWrap: 'wrap', gap: space.sm },
  label: { flexShrink: 1 },
})
