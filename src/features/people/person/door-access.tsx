import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ExpiryText } from '@/components/expiry/expiry-text'
import { useAuthUser } from '@/core/session/auth-store'
import { inServerTime } from '@/core/session/server-clock'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { activeAccessIds, isExpiredAccess } from '@/model/people-rules/access-expiry'
import { personDoorLabel } from '@/model/people-rules/house-people'
import { allowedScopes, type ScopeChoice, shareCap } from '@/model/people-rules/invite-rights'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import type { AccessScope, Person } from '@/model/records/person'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Row } from '@/ui/list'
import { useMinuteTick } from '@/ui/now-tick'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { Segmented } from '@/ui/segmented'
import { space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'
import { RoomHint } from '../room-hint'
import { SmallLink } from '../small-link'
import { ExtendEditor } from './extend-editor'
import { type RevokedGrants, termsOf } from './revoked-grants'

interface DoorAccessProps {
  person: Person
  /** What the user calls them. */
  name: string
  module: Module
  revoked: RevokedGrants
  /** What a guest may open on top ends with the rest, unless the owner says otherwise. */
  guestEnd: string | undefined
  onRevoke(): void
  /** One end is edited at a time. */
  extending: boolean
  onExtend(extending: boolean): void
}

type Question = { is: 'access'; on: boolean } | { is: 'scope'; scope: ScopeChoice }

/** What a person may open on one hub, and for how long. */
export function DoorAccess(props: DoorAccessProps) {
  const { person, name, module, revoked, guestEnd, onRevoke, extending, onExtend } = props
  const { id } = module
  const { c } = useTheme()
  const { t } = useT()
  const now = inServerTime(useMinuteTick())
  const me = useAuthUser()
  const myUntil = useStore(state => state.users.find(({ you }) => you)?.accessUntil)
  const toggleAccess = useStore(state => state.toggleAccess)
  const setAccessScope = useStore(state => state.setAccessScope)
  const [question, setQuestion] = useState<Question>()
  const { busy, run } = useBusy()

  const isLive = activeAccessIds(person).includes(id)
  const isExpired = isExpiredAccess(person, id)
  const until = person.accessUntil?.[id]
  const hasEnd = isExpired || (isLive && until !== undefined)
  const isOwner = person.roleByModule[id] === 'owner'
  const scopes = allowedScopes(module)
  // A page that opens while access is being taken has taken none, but the person's record still holds its terms.
  const before = revoked[id] ?? (person.accessScope[id] && person)
  // Taken access comes back with the doors that it had.
  const label = personDoorLabel(before && !isLive ? { ...person, access: [id] } : person, module)

  const ask = {
    access: (on: boolean) => ({
      message: t(`person.door.confirm.${on ? 'on' : 'off'}`, { name, door: label }),
      destructive: !on,
      onConfirm() {
        if (!on && isLive) onRevoke()
        const terms = before ? termsOf(before, id) : { until: guestEnd }
        void run(async () => {
          await toggleAccess(person.id, id, { on, ...(on && terms) })
        })
      },
    }),
    scope: (scope: ScopeChoice) => ({
      message: t('person.scope.confirm', {
        name,
        door: moduleDisplayName(module),
        scope: t(`scope.${scope}`),
      }),
      destructive: false,
      onConfirm: () => void setAccessScope(person.id, id, scope),
    }),
  }
  const asked = question && (question.is === 'access' ? ask.access(question.on) : ask.scope(question.scope))

  return (
    <View>
      <Row
        trailing={
          <Toggle
            aria-label={label}
            value={isLive}
            disabled={busy}
            onValueChange={on => (isExpired ? onExtend(true) : setQuestion({ is: 'access', on }))}
          />
        }
      >
        <AppText variant="label" weight="semi">
          {label}
        </AppText>
        {hasEnd ? <ExpiryText iso={until} now={now} /> : <RoomHint module={module} />}
        {hasEnd && !isOwner && !extending && (
          <View style={styles.extend}>
            <SmallLink
              title={t(isExpired ? 'people.renew' : 'user.extend')}
              icon="time-outline"
              color={isExpired ? c.danger : c.accent}
              onPress={() => onExtend(true)}
            />
          </View>
        )}
      </Row>
      {/* Another owner may have made the access permanent meanwhile. */}
      {extending && hasEnd && (
        <ExtendEditor
          personId={person.id}
          name={name}
          moduleId={id}
          until={until}
          cap={shareCap([module], myUntil, me?.is_platform_admin)}
          onClose={() => onExtend(false)}
        />
      )}
      {isLive && module.garage?.enabled && scopes.length > 1 && (
        <View style={styles.scope}>
          <AppText variant="caption" color={c.textDim}>
            {t('scope.label')}
          </AppText>
          <Segmented
            options={scopes.map(value => ({ value, label: t(`scope.${value}`) }))}
            value={scopeChoice(person.accessScope[id])}
            onChange={scope => {
              if (scope !== scopeChoice(person.accessScope[id])) setQuestion({ is: 'scope', scope })
            }}
          />
        </View>
      )}
      {asked && (
        <ConfirmModal
          visible
          title={name}
          message={asked.message}
          confirmLabel={t('common.confirm')}
          destructive={asked.destructive}
          onClose={() => setQuestion(undefined)}
          onConfirm={() => {
            asked.onConfirm()
            setQuestion(undefined)
          }}
        />
      )}
    </View>
  )
}

function scopeChoice({ canDoor, canGarage }: AccessScope = { canDoor: true, canGarage: true }): ScopeChoice {
  if (canDoor && canGarage) return 'both'
  return canGarage ? 'garage' : 'main'
}

const styles = StyleSheet.create({
  extend: { marginTop: space.xs },
  scope: { gap: space.sm, paddingBottom: space.md },
})
