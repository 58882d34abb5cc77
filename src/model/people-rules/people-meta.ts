export const PERSON_CATEGORIES = ['family', 'tenant', 'neighbor', 'staff', 'guest'] as const
export type PersonCategory = (typeof PERSON_CATEGORIES)[number]

/** The user's private notes on a person. */
export interface PersonMeta {
  category?: PersonCategory
  alias?: string
  unit?: string
}

export const CATEGORY_COLORS: Record<PersonCategory, string> = {
  family: '#DB2777',
  tenant: '#2563EB',
  neighbor: '#0B7A53',
  staff: '#C2410C',
  guest: '#7C3AED',
}
