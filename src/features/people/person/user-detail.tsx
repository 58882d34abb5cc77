import { useLocalSearchParams } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { useT } from '@/i18n/lookup'
import { houseMemberOf } from '@/model/people-rules/house-members'
import { useGoBack } from '@/navigation/go-back'
import { useStore } from '@/store/device-store'
import { useHouseOfRoute } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { DetailHeader } from '@/ui/detail-header'
import { Screen } from '@/ui/screen'
import { useTheme } from '@/ui/theme'
import { PeopleAwaited, useAwaitsPeople } from '../people-awaited'
import { HouseOnlyPerson } from './house-only-person'
import { PersonPage } from './person-page'
import { type TakenGrants, withTaken } from './taken-grants'

/** One person, as seen from one house. */
export function UserDetail() {
  const { id, house: houseId } = useLocalSearchParams<{ id: string; house?: string }>()
  const house = useHouseOfRoute(houseId)
  const listed = useStore(({ users }) => users.find(person => person.id === id))
  const isAwaited = useAwaitsPeople()
  const [taken, setTaken] = useState<TakenGrants>({})

  const person = withTaken(listed, taken)
  if (person)
    return (
      <PersonPage
        person={person}
        house={house}
        taken={taken}
        onTake={moduleId => setTaken({ ...taken, [moduleId]: person })}
        onRemoved={() => setTaken({})}
      />
    )
  const member = houseMemberOf(house, id)
  if (house && member && !isAwaited) return <HouseOnlyPerson house={house} member={member} />
  return <NoPerson>{isAwaited ? <PeopleAwaited /> : <Gone />}</NoPerson>
}

function NoPerson({ children }: { children: ReactNode }) {
  const { t } = useT()
  return (
    <Screen>
      <DetailHeader title={t('tab.people')} onBack={useGoBack()} />
      {children}
    </Screen>
  )
}

function Gone() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <AppText color={c.textDim} center style={{ marginTop: 48 }}>
      {t('user.gone')}
    </AppText>
  )
}
