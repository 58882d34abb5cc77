import { Section, SectionNote } from '@/components/rows/section'
import { useAuthUser } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { fmtDateL } from '@/i18n/time-texts'
import { activeAccessIds } from '@/model/people-rules/access-expiry'
import { handoverDeviceLabel, handoverModules, handoverTakesHouse } from '@/model/people-rules/handover'
import { personTier } from '@/model/people-rules/house-people'
import { shareCap } from '@/model/people-rules/invite-rights'
import type { House } from '@/model/records/house'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import { useStore } from '@/store/device-store'
import { AskingButton } from '../asking-button'

interface RoleSectionProps {
  person: Person
  /** What the user calls them. */
  name: string
  house: House | undefined
  /** The hubs of the house, and those of them on which the user may change the person's access. */
  modules: Module[]
  manageable: Module[]
}

/** Makes a guest a member, hands ownership over, or takes it back. */
export function RoleSection({ person, name, house, modules, manageable }: RoleSectionProps) {
  const { t, lang } = useT()
  const me = useAuthUser()
  const myUntil = useStore(state => state.users.find(({ you }) => you)?.accessUntil)

  const live = activeAccessIds(person)
  const handed = handoverModules(person, manageable)
  const tier = personTier(person, new Set(manageable.map(({ id }) => id)))
  const opened = manageable.filter(({ id }) => live.includes(id))
  const cap = shareCap(opened, myUntil, me?.is_platform_admin)

  const handover = () => {
    const devices = handed.map(handoverDeviceLabel).join(t('hours.listSep'))
    const takesHouse = handoverTakesHouse(
      modules,
      house,
      handed.map(({ id }) => id),
    )
    const message = t('user.handOver.confirm', { devices, name })
    return takesHouse && house
      ? `${message}\n\n${t('user.handOver.house', { house: house.name, name })}`
      : message
  }
  const steps = {
    guest: {
      title: t('person.makeMember'),
      question: t('person.makeMember.confirm', { name }),
      destructive: false,
      onConfirm: () => useStore.getState().setHouseExpiry(person.id, house?.id, null),
    },
    user: {
      title: t('user.handOver'),
      question: handover(),
      ackLabel: t('user.handOver.ack'),
      onConfirm: () => useStore.getState().transferOwnership(person.id, house?.id),
    },
    owner: {
      title: t('person.removeOwner'),
      question: t('person.removeOwner.confirm', { name }),
      onConfirm: () => useStore.getState().demoteOwner(person.id, house?.id),
    },
  }
  const hasStep = { guest: opened.length > 0, user: handed.length > 0, owner: true }
  if (!tier || !hasStep[tier]) return null
  return (
    <Section title={t('person.role.title')}>
      {tier === 'guest' && cap ? (
        <SectionNote>{t('invite.capHint', { date: fmtDateL(cap.getTime(), lang) })}</SectionNote>
      ) : (
        <AskingButton {...steps[tier]} about={name} variant="secondary" fullWidth />
      )}
    </Section>
  )
}
