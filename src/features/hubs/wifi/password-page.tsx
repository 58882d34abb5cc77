import { Pressable, StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { space, useTheme } from '@/ui/theme'
import { WEAK_RSSI } from './failures'
import { Signal } from './network-row'
import type { ScannedNetwork } from './networks'
import { StepHeader } from './steps'

interface PasswordPageProps {
  name: string
  /** None for a name that was typed. */
  network?: ScannedNetwork
  isOnHub: boolean
  password: string
  onType(password: string): void
  onChange(): void
  onSend(): void
}

export function PasswordPage(props: PasswordPageProps) {
  const { name, network, isOnHub, password, onType, onChange, onSend } = props
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const isOpen = network?.secure === false
  const isMissing = network?.secure === true && password === ''
  return (
    <>
      <StepHeader step={1} />
      <Pressable role="button" aria-label={`${name}. ${t('wifi.change')}`} onPress={onChange}>
        <GlassCard style={[styles.network, { flexDirection }]}>
          <Signal network={network ?? {}} />
          <View style={styles.texts}>
            <AppText weight="bold" numberOfLines={1}>
              {name}
            </AppText>
            <AppText variant="caption" color={c.textDim}>
              {t('wifi.change')}
            </AppText>
          </View>
        </GlassCard>
      </Pressable>
      {network?.phone && !isOnHub && (
        <GlassCard style={styles.note}>
          <AppText color={c.textDim}>
            {t(isOpen ? 'wifi.phoneOnItOpen' : 'wifi.phoneOnIt', {
              ssid: name,
              button: t('wifi.saveConnect'),
            })}
          </AppText>
        </GlassCard>
      )}
      {isOpen ? (
        <AppText>{t('wifi.open')}</AppText>
      ) : (
        <AuthField
          aria-label={t('wifi.password')}
          placeholder={t('wifi.password')}
          value={password}
          onChangeText={onType}
          revealable
          autoFocus
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="off"
          onSubmitEditing={() => !isMissing && onSend()}
        />
      )}
      {network?.rssi !== undefined && network.rssi < WEAK_RSSI && (
        <AppText color={c.warmInk}>{t('wifi.weakHere')}</AppText>
      )}
      <Button title={t('wifi.saveConnect')} fullWidth disabled={isMissing} onPress={onSend} />
    </>
  )
}

const styles = StyleSheet.create({
  network: { alignItems: 'center', gap: space.md, padding: space.lg },
  texts: { flex: 1, gap: 2 },
  note: { padding: space.lg },
})
