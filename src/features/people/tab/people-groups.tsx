import { useT } from '@/i18n/lookup'
import { expiringSoon, groupPeople, isExpiredInHouse } from '@/model/people-rules/house-people'
import type { HouseMember } from '@/model/records/house'
import type { Person } from '@/model/records/person'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { Group } from './group'
import { ExpiredRow, MemberRow, MoreTime, MyRow, PersonRow, type ShownHouse } from './rows'

interface PeopleGroupsProps {
  people: Person[]
  /** Who belongs to the house without access to any of its doors. */
  members: HouseMember[]
  shown: ShownHouse
}

/** Whose access ends soon, then everybody else as the user has sorted them, and last who has none any more. */
export function PeopleGroups({ people, members, shown }: PeopleGroupsProps) {
  const { t } = useT()
  const meta = usePeopleMeta(state => state.meta)
  const { moduleIds, now } = shown
  const ending = expiringSoon(people, moduleIds, now).map(({ user }) => user)
  const { groups, uncategorized, expired } = groupPeople(
    people.filter(person => !ending.includes(person)),
    meta,
    person => isExpiredInHouse(person, moduleIds),
  )
  const row = (person: Person) =>
    person.you ? (
      <MyRow key={person.id} person={person} shown={shown} />
    ) : (
      <PersonRow key={person.id} person={person} shown={shown} />
    )
  return (
    <>
      <Group title={t('people.endingSoon')}>
        {ending.map(person => (
          <PersonRow
            key={person.id}
            person={person}
            shown={shown}
            trailing={<MoreTime title="user.extend" person={person} shown={shown} />}
          />
        ))}
      </Group>
      {groups.map(({ cat, members }) => (
        <Group key={cat} title={t(`cat.${cat}`)}>
          {members.map(row)}
        </Group>
      ))}
      <Group title={t('people.uncategorized')}>{uncategorized.map(row)}</Group>
      <Group title={t('people.houseOnlyGroup')}>
        {members.map(member => (
          <MemberRow key={member.user.id} member={member} shown={shown} />
        ))}
      </Group>
      <Group title={t('people.expiredGroup')}>
        {expired.map(person => (
          <ExpiredRow key={person.id} person={person} shown={shown} />
        ))}
      </Group>
    </>
  )
}
