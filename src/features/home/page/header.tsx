import { useRouter } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useInbox } from '@/components/use-inbox'
import { inServerTime } from '@/core/session/server-clock'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { unreadCount } from '@/model/activity/inbox'
import { useSelectedHouse } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { GlassCircleButton } from '@/ui/glass-circle-button'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { useMinuteTick } from '@/ui/now-tick'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'

interface HomeHeaderProps {
  onHouses(): void
  onAdd(): void
}

export function HomeHeader({ onHouses, onAdd }: HomeHeaderProps) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const house = useSelectedHouse()
  return (
    <MirroredRow style={styles.row}>
      <Bell />
      <PressableScale
        role="button"
        aria-label={house && `${t('house.switch')}: ${house.name}`}
        onPress={onHouses}
        style={[styles.house, { flexDirection }]}
      >
        <AppText variant="heading" weight="bold" numberOfLines={1} style={styles.name}>
          {house?.name ?? t('house.title')}
        </AppText>
        <Icon name="chevron-down" size={18} color={c.textDim} />
      </PressableScale>
      <GlassCircleButton aria-label={t('home.add')} onPress={onAdd}>
        <Icon name="add" size={24} color={c.text} />
      </GlassCircleButton>
    </MirroredRow>
  )
}

function Bell() {
  const { c } = useTheme()
  const { t } = useT()
  const router = useRouter()
  const inbox = useInbox(inServerTime(useMinuteTick()))
  const hasNew = unreadCount(inbox) > 0
  return (
    <GlassCircleButton
      aria-label={hasNew ? `${t('notif.title')} · ${t('notif.unread')}` : t('notif.title')}
      badge={hasNew}
      onPress={() => router.push('/(app)/notifications')}
    >
      <Icon name="notifications-outline" size={21} color={c.text} />
    </GlassCircleButton>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', justifyContent: 'space-between', gap: space.md },
  house: { flexShrink: 1, minHeight: 44, alignItems: 'center', gap: space.xs },
  name: { flexShrink: 1, fontSize: 19 },
})
