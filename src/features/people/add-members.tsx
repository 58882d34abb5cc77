import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { HouseRow } from '@/components/houses/house-row'
import { useAwaitsLoad } from '@/components/load/use-awaits-load'
import { AddRow } from '@/components/rows/add-row'
import { SectionNote } from '@/components/rows/section'
import { useAuthUser } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { noInviteWayOut } from '@/model/people-rules/house-members'
import { invitableHouses } from '@/model/people-rules/invite-rights'
import { modulesInHouse } from '@/model/records/house'
import { useGoBack } from '@/navigation/go-back'
import { openRoute } from '@/navigation/open-route'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'
import { PeopleAwaited } from './people-awaited'

const ADD_DEVICE = '/(app)/add-device'

/** Asks to which house somebody is to be added, or says what is missing first. */
export function AddMembers() {
  const { c } = useTheme()
  const { t } = useT()
  const router = useRouter()
  const goBack = useGoBack()
  const me = useAuthUser()
  const modules = useStore(state => state.modules)
  const houses = useHouseStore(state => state.houses)
  const isAwaited = useAwaitsLoad()
  const invitable = invitableHouses(modules, houses, me)
  const addHouse = <AddRow title={t('house.add')} onPress={() => router.push('/(app)/add-house')} />

  if (invitable.length === 0) {
    // They want to let somebody in at the doors that they have. A device of their own wouldn't help.
    const needsRight = houses.some(
      house => house.my_role === 'member' && modulesInHouse(modules, house.id, houses).length > 0,
    )
    const needsDevice = noInviteWayOut(houses) === 'device'
    return (
      <Screen contentStyle={styles.page}>
        <DetailHeader title={t('addMembers.title')} onBack={goBack} />
        {isAwaited ? (
          <PeopleAwaited />
        ) : needsRight ? (
          <SectionNote variant="label">{t('addMembers.ask')}</SectionNote>
        ) : (
          <>
            <SectionNote variant="label">
              {t(needsDevice ? 'addMembers.noDevice' : 'addMembers.none')}
            </SectionNote>
            {needsDevice ? (
              <Button title={t('addMenu.device')} fullWidth onPress={() => router.push(ADD_DEVICE)} />
            ) : (
              addHouse
            )}
          </>
        )}
      </Screen>
    )
  }
  return (
    <Screen contentStyle={styles.page}>
      <DetailHeader title={t('addMembers.title')} subtitle={t('addMembers.sub')} onBack={goBack} />
      {invitable.map(house => (
        <HouseRow
          key={house.id}
          house={house}
          selected={false}
          onPress={() => openRoute({ pathname: '/(app)/(tabs)/people', params: { house: String(house.id) } })}
        />
      ))}
      <View style={[styles.line, { backgroundColor: c.border }]} />
      {addHouse}
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { gap: space.sm },
  line: { height: 1, marginVertical: space.xs },
})
