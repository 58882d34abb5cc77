import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { endOfDayIn } from '@/components/expiry/end-of-day'
import { ExpiryPicker } from '@/components/expiry/expiry-picker'
import { UnsavedGuard } from '@/components/form/unsaved-guard'
import { useAwaitsLoad } from '@/components/load/use-awaits-load'
import { Section, SectionNote } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import type { Request } from '@/lib/use-busy'
import type { PeopleList } from '@/model/people-rules/people-lists'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { withHouse } from '@/model/records/house'
import { useLeave } from '@/navigation/leave'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { usePeopleLists } from '@/store/people-notes/people-lists'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { AppText } from '@/ui/app-text'
import { Avatar } from '@/ui/avatar'
import { Button } from '@/ui/button'
import { Checkbox } from '@/ui/checkbox'
import { Chip } from '@/ui/chip'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { Row } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { Segmented } from '@/ui/segmented'
import { space, useTheme } from '@/ui/theme'
import { nameOf } from '../names'
import { PeopleAwaited } from '../people-awaited'
import { RoomHint } from '../room-hint'
import { addToList, ownHubs, saveAccess, takeOffList, whoStays } from './list-changes'

/** Who is on a list, and who may still be added. Nobody comes or goes while its access is being saved. */
export function ListMembers({ list, isSaving }: { list: PeopleList; isSaving: boolean }) {
  const { c } = useTheme()
  const { t } = useT()
  const lists = usePeopleLists(state => state.lists)
  const meta = usePeopleMeta(state => state.meta)
  const users = useStore(state => state.users)
  const isAwaited = useAwaitsLoad()
  const members = users.filter(({ id }) => list.memberIds.includes(id))
  const candidates = users.filter(
    ({ id, you }) => !you && !lists.some(({ memberIds }) => memberIds.includes(id)),
  )

  return (
    <>
      <Section title={t('people.members')}>
        <GlassCard style={styles.rows}>
          {isAwaited && <PeopleAwaited />}
          {members.length === 0 && !isAwaited && (
            <AppText variant="label" color={c.textDim} style={styles.empty}>
              {t('lists.membersEmpty')}
            </AppText>
          )}
          {members.map(person => (
            <Row
              key={person.id}
              leading={<Avatar name={person.name} color={person.color} size={36} />}
              trailing={
                <Pressable
                  role="button"
                  aria-label={`${t('common.remove')}: ${nameOf(person, meta, t)}`}
                  hitSlop={12}
                  disabled={isSaving}
                  onPress={() => takeOffList(list, person)}
                >
                  <Icon name="close-circle-outline" size={22} color={c.textDim} />
                </Pressable>
              }
            >
              <AppText variant="label" weight="semi">
                {nameOf(person, meta, t)}
              </AppText>
            </Row>
          ))}
        </GlassCard>
      </Section>

      <Section title={t('lists.addMembers')}>
        <SectionNote>{t('lists.oneListHint')}</SectionNote>
        {candidates.length === 0 && !isAwaited && <SectionNote>{t('lists.allAdded')}</SectionNote>}
        <MirroredRow style={styles.chips}>
          {candidates.map(person => (
            <Chip
              key={person.id}
              label={nameOf(person, meta, t)}
              icon={<Icon name="add" size={15} color={c.accent} />}
              disabled={isSaving}
              onPress={() => addToList(list, person)}
            />
          ))}
        </MirroredRow>
      </Section>
    </>
  )
}

/** Which hubs a list opens, and until when. "Save" brings that to everybody on it. */
export function ListAccess({ list, saving }: { list: PeopleList; saving: Request }) {
  const { t, lang } = useT()
  const leave = useLeave()
  const own = useStore(useShallow(ownHubs))
  const users = useStore(state => state.users)
  const meta = usePeopleMeta(state => state.meta)
  const houses = useHouseStore(state => state.houses)
  const isAwaited = useAwaitsLoad()
  const [edited, setEdited] = useState<{ picked: string[]; end: Date | undefined }>()
  const saved = {
    picked: list.doorIds ?? [],
    end: list.expiresAt ? new Date(list.expiresAt) : undefined,
  }
  const { picked, end } = edited ?? saved
  const isChanged =
    end?.getTime() !== saved.end?.getTime() ||
    own.some(({ id }) => picked.includes(id) !== saved.picked.includes(id))
  const edit = saving.edit(setEdited)
  const until = end?.toISOString() ?? null
  const members = users.filter(({ id, you }) => !you && list.memberIds.includes(id))
  const staying = whoStays(list, members, { hubs: own, picked, until })
  const names = staying.map(person => nameOf(person, meta, t)).join(t('hours.listSep'))

  const save = () =>
    saving.run(async () => {
      if (await saveAccess(list.id, picked, end)) leave()
    })

  if (own.length === 0)
    return (
      <Section title={t('invite.assign')}>
        <SectionNote>{t('lists.noDoors')}</SectionNote>
      </Section>
    )
  return (
    <>
      <Section title={t('invite.assign')}>
        <GlassCard style={styles.rows}>
          {own.map(module => {
            const name = withHouse(moduleDisplayName(module), module.houseId, houses)
            return (
              <Checkbox
                key={module.id}
                checked={picked.includes(module.id)}
                onChange={checked =>
                  edit({
                    picked: checked ? [...picked, module.id] : picked.filter(id => id !== module.id),
                    end,
                  })
                }
                aria-label={name}
                style={styles.door}
              >
                <AppText variant="label" weight="semi">
                  {name}
                </AppText>
                <RoomHint module={module} />
              </Checkbox>
            )
          })}
        </GlassCard>
        <SectionNote>{t('lists.applyHint')}</SectionNote>
      </Section>

      <Section title={t('invite.access')}>
        <Segmented
          options={[
            { value: false, label: t('invite.permanent') },
            { value: true, label: t('invite.guest') },
          ]}
          value={end !== undefined}
          onChange={hasEnd => edit({ picked, end: hasEnd ? endOfDayIn(7) : undefined })}
        />
        {end && (
          <GlassCard style={styles.end}>
            <ExpiryPicker value={end} onChange={date => edit({ picked, end: date })} lang={lang} />
          </GlassCard>
        )}
        {names && <SectionNote>{t('lists.accessStays', { names })}</SectionNote>}
        <Button
          title={t('common.save')}
          loading={saving.busy}
          disabled={isAwaited}
          fullWidth
          onPress={save}
          style={styles.save}
        />
      </Section>
      <UnsavedGuard active={isChanged && !saving.busy} onDiscard={() => setEdited(undefined)} />
    </>
  )
}

const styles = StyleSheet.create({
  rows: { paddingHorizontal: space.lg, paddingVertical: space.xs },
  empty: { paddingVertical: space.md },
  chips: { flexWrap: 'wrap', gap: space.sm },
  door: { minHeight: 52, paddingVertical: space.sm },
  end: { padding: space.lg },
  save: { marginTop: space.md },
})
