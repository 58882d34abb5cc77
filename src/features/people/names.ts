import type { PersonMeta } from '@/model/people-rules/people-meta'
import type { ColourSet } from '@/ui/palette'

/** What the user calls a person: their own name for them, else the person's. */
export const nameFor = (name: string, meta: PersonMeta | undefined) => meta?.alias?.trim() || name

/** Leaves out what is missing. */
export const joined = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(' · ')

/** For somebody who is known only as a member of the house. */
export const memberColor = ({ avatarPalette }: ColourSet, userId: number) =>
  avatarPalette[Math.abs(userId) % avatarPalette.length]
