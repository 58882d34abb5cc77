import type { ReactNode } from 'react'
import { RowsCard, Section } from '@/components/rows/section'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { space } from '@/ui/theme'

/** Rows under their title and number; nothing without rows. */
export function Group({ title, children }: { title: string; children: ReactNode[] }) {
  const { lang } = useT()
  if (children.length === 0) return null
  return (
    <Section title={`${title}  ${inDigits(children.length, lang)}`} style={{ marginTop: space.sm }}>
      <RowsCard>{children}</RowsCard>
    </Section>
  )
}
