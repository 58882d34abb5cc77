import { StyleSheet, View } from 'react-native'
import { Ruled } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { chosen } from '@/ui/chosen'
import { Icon } from '@/ui/icon'
import { MciIcon, type MciIconName } from '@/ui/icon-subset'
import { Row } from '@/ui/list'
import { space, useTheme } from '@/ui/theme'
import type { ScannedNetwork } from './networks'

interface NetworkRowProps {
  network: ScannedNetwork
  /** The network that the hub is known to have. */
  isOnHub: boolean
  isChosen: boolean
  onPress(): void
}

export function NetworkRow({ network, isOnHub, isChosen, onPress }: NetworkRowProps) {
  const { c } = useTheme()
  const { t } = useT()
  const { ssid, secure, band24, phone } = network
  const facts = [
    phone && t('wifi.phoneNetwork'),
    isOnHub && t('wifi.savedOnLock'),
    secure === false && t('wifi.open'),
    !band24 && t('wifi.only5'),
  ].filter(Boolean)
  return (
    <Ruled>
      <Row
        onPress={onPress}
        disabled={!band24}
        aria-disabled={!band24}
        {...chosen(isChosen)}
        leading={<Signal network={network} />}
        trailing={isChosen && <Icon name="checkmark" size={20} color={c.accent} />}
      >
        <View style={[styles.texts, !band24 && { opacity: 0.5 }]}>
          <AppText weight="semi" numberOfLines={1}>
            {ssid}
          </AppText>
          {facts.length > 0 && (
            <AppText variant="caption" color={c.textDim}>
              {facts.join(' · ')}
            </AppText>
          )}
        </View>
      </Row>
    </Ruled>
  )
}

/** How strongly the phone hears a network, and whether that has a password. */
export function Signal({ network: { rssi, secure } }: { network: Pick<ScannedNetwork, 'rssi' | 'secure'> }) {
  const { c } = useTheme()
  const bars = rssi === undefined ? undefined : rssi > -60 ? 4 : rssi > -70 ? 3 : rssi > -80 ? 2 : 1
  const name: MciIconName = bars
    ? `wifi-strength-${bars}${secure ? ('-lock' as const) : ('' as const)}`
    : secure
      ? 'wifi-strength-lock-outline'
      : 'wifi-strength-outline'
  return <MciIcon aria-hidden name={name} size={22} color={c.accent} style={styles.signal} />
}

const styles = StyleSheet.create({
  texts: { gap: 2, paddingVertical: space.xs },
  signal: { width: 24 },
})
