import { useState } from 'react'
import { ReadinessRow } from '@/components/readiness-row'
import { RowsCard, Ruled, Section } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import { useOnArrival } from '@/navigation/arrival'
import { CHECKS, type Need } from './checks'

/** What the phone must allow before doors open in the chosen way. */
export function HealthChecklist({ needsBattery = false }: { needsBattery?: boolean }) {
  const { t } = useT()
  const needs: Need[] = ['bluetooth', ...(needsBattery ? ['battery' as const] : []), 'notifications']

  const [met, setMet] = useState<Partial<Record<Need, boolean>>>({})
  const look = () => {
    for (const need of needs)
      void CHECKS[need].look().then(isMet => setMet(met => ({ ...met, [need]: isMet })))
  }
  useOnArrival(look)

  const fix = async (need: Need) => {
    if (await CHECKS[need].fix()) look()
  }
  return (
    <Section title={t('health.title')}>
      <RowsCard>
        {needs.map(need => (
          <Ruled key={need}>
            <ReadinessRow
              ok={met[need]}
              title={t(`health.${need}`)}
              hint={t(`health.${need}.hint`)}
              onFix={() => fix(need)}
            />
          </Ruled>
        ))}
      </RowsCard>
    </Section>
  )
}
