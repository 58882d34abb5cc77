import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Section } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import { capabilityFlags } from '@/model/people-rules/house-members'
import type { House, HouseMember } from '@/model/records/house'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { MirroredRow } from '@/ui/mirrored-row'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'

interface CapabilitiesCardProps {
  house: House
  member: HouseMember
  /** What the user calls them. */
  name: string
}

/** Whether a member may invite others to the house, for its owner to say. Its guests can't. */
export function CapabilitiesCard({ house, member, name }: CapabilitiesCardProps) {
  const { t } = useT()
  const setHouseMember = useStore(state => state.setHouseMember)
  const [asked, setAsked] = useState<boolean>()
  /** What is on its way to the server. */
  const [chosen, setChosen] = useState<boolean>()
  const { can_invite_members } = capabilityFlags(member)

  async function confirm() {
    setAsked(undefined)
    setChosen(asked)
    await setHouseMember(house.id, {
      userId: member.user.id,
      role: member.role,
      capabilities: { can_invite_members: asked },
    })
    setChosen(undefined)
  }
  if (house.my_role !== 'owner' || member.role === 'guest') return null
  return (
    <Section title={t('person.caps.title')}>
      <InviteRightSwitch
        value={chosen ?? can_invite_members}
        disabled={member.role === 'owner' || chosen !== undefined}
        onValueChange={setAsked}
      />
      <ConfirmModal
        visible={asked !== undefined}
        onClose={() => setAsked(undefined)}
        title={name}
        message={t(`person.caps.confirm.invitePeople.${asked ? 'on' : 'off'}`, { name })}
        confirmLabel={t('common.confirm')}
        destructive={!asked}
        onConfirm={confirm}
      />
    </Section>
  )
}

interface InviteRightSwitchProps {
  value: boolean
  disabled?: boolean
  onValueChange(value: boolean): void
}

export function InviteRightSwitch(toggle: InviteRightSwitchProps) {
  const { c } = useTheme()
  const { t } = useT()
  const hint = t('invite.caps.invitePeople.desc')
  return (
    <MirroredRow as={GlassCard} style={styles.card}>
      {/* The switch says it. */}
      <View style={styles.texts} importantForAccessibility="no-hide-descendants">
        <AppText variant="label" weight="semi">
          {t('invite.caps.invitePeople')}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {hint}
        </AppText>
      </View>
      <Toggle {...toggle} aria-label={t('invite.caps.invitePeople')} hint={hint} />
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.md, padding: space.lg },
  texts: { flex: 1 },
})
