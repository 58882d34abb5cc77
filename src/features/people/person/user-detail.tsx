import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { Nothing } from '@/components/load/nothing'
import { useAwaitsLoad } from '@/components/load/use-awaits-load'
import { useT } from '@/i18n/lookup'
import { houseMemberOf } from '@/model/people-rules/house-members'
import { useGoBack } from '@/navigation/go-back'
import { useStore } from '@/store/device-store'
import { useHouseOfRoute } from '@/store/house-store'
import { DetailHeader } from '@/ui/detail-header'
import { Screen } from '@/ui/screen'
import { PeopleAwaited } from '../people-awaited'
import { HouseOnlyPerson } from './house-only-person'
import { PersonPage } from './person-page'
import { type RevokedGrants, withRevoked } from './revoked-grants'

/** One person, as seen from one house. */
export function UserDetail() {
  const { t } = useT()
  const goBack = useGoBack()
  const { id, house: houseId } = useLocalSearchParams<{ id: string; house?: string }>()
  const house = useHouseOfRoute(houseId)
  const listed = useStore(({ users }) => users.find(person => person.id === id))
  const isAwaited = useAwaitsLoad()
  const [revoked, setRevoked] = useState<RevokedGrants>({})

  const person = withRevoked(listed, revoked)
  if (person)
    return (
      <PersonPage
        person={person}
        house={house}
        revoked={revoked}
        onRevoke={moduleId => setRevoked({ ...revoked, [moduleId]: person })}
        onRemoved={() => setRevoked({})}
      />
    )
  const member = houseMemberOf(house, id)
  if (house && member && !isAwaited) return <HouseOnlyPerson house={house} member={member} />
  return (
    <Screen>
      <DetailHeader title={t('tab.people')} onBack={goBack} />
      {isAwaited ? <PeopleAwaited /> : <Nothing text={t('user.gone')} isKnown />}
    </Screen>
  )
}
