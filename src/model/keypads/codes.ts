import { toAsciiDigits } from '@/lib/ascii-digits'
import { parseTime } from '@/lib/time'
import { withoutMarks } from '@/lib/unseen-marks'
import type { Person } from '../records/person'

export const PIN_MIN_LEN = 6
export const PIN_MAX_LEN = 8

/** What is typed at a keypad, however somebody has written it. */
export const normalizePin = (text: string) => withoutMarks(toAsciiDigits(text)).replace(/[\s-]/g, '')

export type PinProblem = 'empty' | 'digits' | 'short' | 'long'

export function pinProblem(pin: string): PinProblem | undefined {
  if (!pin) return 'empty'
  if (!/^\d+$/.test(pin)) return 'digits'
  if (pin.length < PIN_MIN_LEN) return 'short'
  return pin.length > PIN_MAX_LEN ? 'long' : undefined
}

/** Who may get a code: people who may open the hub's entrance now or later. */
export function keypadCodeCandidates(people: Person[], moduleId: string, now: number): Person[] {
  const hasExpired = ({ expiredAccess, accessUntil }: Person) => {
    const end = parseTime(accessUntil?.[moduleId])
    return expiredAccess?.includes(moduleId) === true && end !== undefined && end <= now
  }
  return people.filter(
    person =>
      person.access.includes(moduleId) &&
      !hasExpired(person) &&
      person.accessScope[moduleId]?.canDoor !== false,
  )
}
