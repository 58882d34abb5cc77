import type { Href } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useAuthStore } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { invitableHouses } from '@/model/people-rules/invite-rights'
import { openRoute } from '@/navigation/open-route'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, space, useTheme } from '@/ui/theme'

interface Entry {
  icon: IconName
  title: TextKey
  hint: TextKey
  route(): Href
}

const ENTRIES: Entry[] = [
  {
    icon: 'hardware-chip-outline',
    title: 'addMenu.device',
    hint: 'addMenu.device.hint',
    route: () => '/(app)/add-device',
  },
  {
    icon: 'person-add-outline',
    title: 'addMenu.members',
    hint: 'addMenu.members.hint',
    route: peopleRoute,
  },
  {
    icon: 'home-outline',
    title: 'house.add',
    hint: 'addMenu.house.hint',
    route: () => '/(app)/add-house',
  },
]

/** With a choice of houses, or none, the page that lists them tells how to go on. */
function peopleRoute(): Href {
  const houses = invitableHouses(
    useStore.getState().modules,
    useHouseStore.getState().houses,
    useAuthStore.getState().user,
  )
  const [house] = houses
  return house && houses.length === 1
    ? { pathname: '/(app)/(tabs)/people', params: { house: String(house.id) } }
    : '/(app)/add-members'
}

/** Everything that a home can have more of. */
export function AddMenuSheet({ visible, onClose }: { visible: boolean; onClose(): void }) {
  const { t } = useT()
  return (
    <GlassSheet visible={visible} onClose={onClose} title={t('addMenu.title')}>
      {ENTRIES.map((entry, i) => (
        <AddRow
          key={entry.title}
          entry={entry}
          isLast={i === ENTRIES.length - 1}
          onPress={() => {
            onClose()
            openRoute(entry.route())
          }}
        />
      ))}
    </GlassSheet>
  )
}

function AddRow({ entry, isLast, onPress }: { entry: Entry; isLast: boolean; onPress(): void }) {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const flexDirection = useRowDir()
  return (
    <PressableScale
      role="button"
      aria-label={t(entry.title)}
      accessibilityHint={t(entry.hint)}
      onPress={onPress}
      style={[
        styles.row,
        { flexDirection },
        !isLast && { borderBottomWidth: StyleSheet.hairlineWidth, borderColor: c.borderStrong },
      ]}
    >
      <View style={[glassWell(theme, radius.full), styles.icon]}>
        <Icon name={entry.icon} size={20} color={c.accent} />
      </View>
      <View style={styles.texts}>
        <AppText variant="label" weight="bold" numberOfLines={1}>
          {t(entry.title)}
        </AppText>
        <AppText variant="caption" color={c.textDim} numberOfLines={1}>
          {t(entry.hint)}
        </AppText>
      </View>
      <Icon name={useChevrons().forward} size={18} color={c.textFaint} />
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 68, alignItems: 'center', gap: space.md },
  icon: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0 },
})
