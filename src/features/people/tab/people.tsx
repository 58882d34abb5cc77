import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router'
import { type ReactNode, useEffect, useState } from 'react'
import { RefreshControl, StyleSheet, View } from 'react-native'
import { HousePicker } from '@/components/houses/house-picker'
import { useAuthUser } from '@/core/session/auth-store'
import { inServerTime } from '@/core/session/server-clock'
import { inDigits, useRowDir, useT } from '@/i18n/i18n'
import {
  canInviteIn,
  expiringSoon,
  groupPeople,
  houseOnlyMembers,
  invitesInHouse,
  isExpiredInHouse,
  matchesPeopleQuery,
  usersInHouse,
} from '@/model/people-rules'
import { modulesInHouse } from '@/model/records/house'
import { personLabel } from '@/model/records/people'
import type { Person } from '@/model/records/person'
import { isBuilt } from '@/navigation/later'
import { useStore } from '@/store/device-store'
import { useHouseOfRoute, useHouseStore } from '@/store/house-store'
import { usePeopleLists } from '@/store/people-lists'
import { usePeopleMeta } from '@/store/people-meta'
import { AuthField } from '@/ui/auth-field'
import { DetailHeader, GlassCard, GlassScreen, PressableScale } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { useMinuteTick } from '@/ui/now-tick'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'
import { AppText, Button, ConfirmModal } from '@/ui/ui'
import { PeopleAwaited, useAwaitsPeople } from '../people-awaited'
import { Hint } from '../pieces'
import { ListChips } from './list-chips'
import { Tag } from './person-line'
import { ExpiredRow, InviteRow, MemberRow, MyRow, PersonRow, type ShownHouse } from './rows'

/** Fewer people are found without a search. */
const SEARCH_FROM = 3

/** Everybody who shares the doors of one house with the user. */
export function People() {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const router = useRouter()
  const flexDirection = useRowDir()
  const now = inServerTime(useMinuteTick())
  const me = useAuthUser()
  const { houses, house, show } = useShownHouse()

  const allModules = useStore(state => state.modules)
  const users = useStore(state => state.users)
  const allInvites = useStore(state => state.invites)
  const refreshing = useStore(state => state.refreshing)
  const refresh = useStore(state => state.refresh)
  const revokeInvite = useStore(state => state.revokeInvite)
  const leaveHouse = useStore(state => state.leaveHouse)
  const meta = usePeopleMeta(state => state.meta)
  const lists = usePeopleLists(state => state.lists)

  const isAwaited = useAwaitsPeople()
  const [query, setQuery] = useState('')
  const [listId, setListId] = useState<string>()
  const [cancelling, setCancelling] = useState<{ id: number; name: string }>()
  const [leaving, setLeaving] = useState(false)
  const [picking, setPicking] = useState(false)

  // ── Who is here ───────────────────────────────────────────────────────────
  const modules = modulesInHouse(allModules, house?.id, houses)
  const moduleIds = new Set(modules.map(({ id }) => id))
  const shown: ShownHouse = { house, modules, moduleIds, now }
  const isExpired = (person: Person) => isExpiredInHouse(person, moduleIds)
  const people = usersInHouse(users, moduleIds)
  const members = isAwaited ? [] : houseOnlyMembers(house, people, me?.id)
  const invites = invitesInHouse(
    allInvites.filter(({ expired }) => !expired),
    modules.map(({ deviceId }) => deviceId),
  )
  const total = people.length + members.length
  const count = people.filter(person => !isExpired(person)).length + members.length

  // ── Who is looked for ─────────────────────────────────────────────────────
  const list = lists.find(({ id }) => id === listId)
  const hasSearch = total >= SEARCH_FROM
  const wanted = hasSearch ? query.trim() : ''
  const isWanted = (id: string, name: string) =>
    (!list || list.memberIds.includes(id)) && matchesPeopleQuery(wanted, name, meta[id])
  const foundPeople = people.filter(({ id, name }) => isWanted(id, name))
  const foundMembers = members.filter(({ user }) => isWanted(String(user.id), personLabel(user)))
  const ending = expiringSoon(foundPeople, moduleIds, now).map(({ user }) => user)
  const { groups, uncategorized, expired } = groupPeople(
    foundPeople.filter(person => !ending.includes(person)),
    meta,
    isExpired,
  )

  const row = (person: Person) => {
    const { id, you } = person
    return you ? (
      <MyRow key={id} person={person} shown={shown} />
    ) : (
      <PersonRow key={id} person={person} meta={meta[id]} shown={shown} />
    )
  }
  const nobody =
    total === 0
      ? t('people.empty')
      : foundPeople.length + foundMembers.length > 0
        ? undefined
        : t(list && !wanted ? 'lists.membersEmpty' : 'people.noMatch')

  return (
    <GlassScreen
      tabBar
      refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} tintColor={c.accent} />}
      contentStyle={styles.page}
    >
      <DetailHeader
        title={t('people.title')}
        subtitle={
          isAwaited ? undefined : count === 1 ? t('people.count.one') : t('people.count', { n: count })
        }
        style={styles.header}
        right={
          houses.length > 1 &&
          house && (
            <PressableScale
              role="button"
              aria-label={`${t('house.switch')}: ${house.name}`}
              onPress={() => setPicking(true)}
              style={[glassSurface(theme, radius.full), styles.house, { flexDirection }]}
            >
              <AppText variant="label" weight="semi" numberOfLines={1} style={styles.houseName}>
                {house.name}
              </AppText>
              <Icon name="chevron-down" size={16} color={c.textDim} />
            </PressableScale>
          )
        }
      />

      {total > 0 && <ListChips selected={list?.id} onSelect={setListId} />}
      {hasSearch && (
        <AuthField
          value={query}
          onChangeText={setQuery}
          placeholder={t('people.search')}
          aria-label={t('people.search')}
          autoCorrect={false}
          returnKeyType="search"
        />
      )}

      {canInviteIn(allModules, house, houses, me) ? (
        isBuilt('/(app)/invite') && (
          <Button
            title={t('people.invite')}
            icon={<Icon name="person-add-outline" size={18} color={c.onAccent} />}
            onPress={() =>
              router.push({ pathname: '/(app)/invite', params: { house: house ? String(house.id) : '' } })
            }
          />
        )
      ) : (
        <Hint text={t('people.cannotInvite')} />
      )}

      {isAwaited ? (
        <PeopleAwaited />
      ) : nobody !== undefined ? (
        <AppText color={c.textDim} center style={styles.nobody}>
          {nobody}
        </AppText>
      ) : (
        <>
          <Group title={t('people.endingSoon')}>
            {ending.map(person => (
              <PersonRow
                key={person.id}
                person={person}
                meta={meta[person.id]}
                shown={shown}
                trailing={<Tag label={t('user.extend')} inviting />}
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
            {foundMembers.map(member => (
              <MemberRow key={member.user.id} member={member} meta={meta[member.user.id]} shown={shown} />
            ))}
          </Group>
          <Group title={t('people.expiredGroup')}>
            {expired.map(person => (
              <ExpiredRow key={person.id} person={person} meta={meta[person.id]} shown={shown} />
            ))}
          </Group>
        </>
      )}
      <Group title={t('people.pending')}>
        {invites.map(invite => (
          <InviteRow
            key={invite.id}
            invite={invite}
            modules={allModules}
            onCancel={name => setCancelling({ id: invite.id, name })}
          />
        ))}
      </Group>

      {house?.my_role === 'member' && (
        <Button
          title={t('people.leaveHouse')}
          variant="danger"
          onPress={() => setLeaving(true)}
          style={styles.leave}
        />
      )}

      <HousePicker
        visible={picking}
        onClose={() => setPicking(false)}
        houses={houses}
        selectedId={house?.id}
        refetchOnSelect={false}
        onSelect={houseId => {
          show(houseId)
          setPicking(false)
        }}
        onAdd={() => {
          setPicking(false)
          router.push('/(app)/add-house')
        }}
      />
      {cancelling && (
        <ConfirmModal
          visible
          destructive
          onClose={() => setCancelling(undefined)}
          title={cancelling.name}
          message={t('invite.revokeConfirm', { name: cancelling.name })}
          confirmLabel={t('invite.revoke')}
          cancelLabel={t('common.back')}
          onConfirm={() => {
            void revokeInvite(cancelling.id)
            setCancelling(undefined)
          }}
        />
      )}
      {house && (
        <ConfirmModal
          visible={leaving}
          destructive
          onClose={() => setLeaving(false)}
          title={house.name}
          message={t('people.leaveHouse.confirm', { name: house.name })}
          confirmLabel={t('people.leaveHouse')}
          onConfirm={async () => {
            setLeaving(false)
            if (await leaveHouse(house.id)) show(undefined)
          }}
        />
      )}
    </GlassScreen>
  )
}

/** Rows under their title and number; nothing without rows. */
function Group({ title, children }: { title: string; children: ReactNode[] }) {
  const { c } = useTheme()
  const { lang } = useT()
  if (children.length === 0) return null
  return (
    <View style={styles.group}>
      <AppText variant="caption" weight="semi" color={c.textDim} role="heading">
        {`${title}  ${inDigits(children.length, lang)}`}
      </AppText>
      <GlassCard style={styles.rows}>{children}</GlassCard>
    </View>
  )
}

/** The house that the route names, else the selected one. Another tab in between, and it is the selected one again. */
function useShownHouse() {
  const navigation = useNavigation()
  const { house: wanted } = useLocalSearchParams<{ house?: string }>()
  const houses = useHouseStore(state => state.houses)
  const house = useHouseOfRoute(wanted)
  const show = (houseId: number | undefined) =>
    navigation.setParams({ house: houseId === undefined ? undefined : String(houseId) } as never)

  // A page that lies over the tabs hides this one too, but leaves it the current tab.
  useEffect(
    () => () => {
      const { routes, index = 0 } = navigation.getState() ?? { routes: [] }
      if (routes[index]?.name !== 'people') navigation.setParams({ house: undefined } as never)
    },
    [navigation],
  )
  return { houses, house, show }
}

const styles = StyleSheet.create({
  page: { gap: space.md },
  header: { marginBottom: 0 },
  house: { minHeight: 40, maxWidth: 180, alignItems: 'center', gap: space.xs, paddingHorizontal: 14 },
  houseName: { flexShrink: 1 },
  group: { gap: space.xs },
  rows: { paddingHorizontal: space.lg },
  nobody: { paddingVertical: space.xxl },
  leave: { marginTop: space.lg },
})
