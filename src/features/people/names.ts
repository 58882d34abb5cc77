import type { tr } from '@/i18n/lookup'
import type { PersonMeta } from '@/model/people-rules/people-meta'
import type { UserRecord } from '@/model/records/device-record'
import { personLabel } from '@/model/records/people'
import type { Person } from '@/model/records/person'
import type { ColourSet } from '@/ui/palette'

/** What the user calls a person: their own name for them, else the person's. */
export const nameFor = (name: string, meta: PersonMeta | undefined) => meta?.alias?.trim() || name

/** The same for somebody who may be the user. */
export const nameOf = ({ id, name, you }: Person, meta: Record<string, PersonMeta>, t: typeof tr) =>
  you ? t('common.you') : nameFor(name, meta[id])

/** The same where "You" would not fit. */
export const ownNameOf = (
  { id, name, you }: Person,
  meta: Record<string, PersonMeta>,
  me: UserRecord | null,
) => (you && me ? personLabel(me) : nameFor(name, meta[id]))

/** Leaves out what is missing. */
export const joined = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(' · ')

/** For somebody who is known only as a member of the house. */
export const memberColor = ({ avatarPalette }: ColourSet, userId: number) =>
  avatarPalette[Math.abs(userId) % avatarPalette.length]
