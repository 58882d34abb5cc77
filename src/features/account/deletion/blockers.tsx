import { RowsCard, Ruled, Section } from '@/components/rows/section'
import type { DeletionBlocker } from '@/core/api/auth'
import { useChevrons } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { openRoute } from '@/navigation/open-route'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { Row } from '@/ui/list'
import { useTheme } from '@/ui/theme'
import { blockerRoute } from './deletion-blocker-route'

/** What has to be settled first. Each leads to where that is done. */
export function Blockers({ blockers }: { blockers: DeletionBlocker[] }) {
  const { t } = useT()
  return (
    <Section title={t('deleteAccount.blocked.h')}>
      <RowsCard>
        {blockers.map(blocker => (
          <BlockerRow key={`${blocker.type} ${blocker.id}`} blocker={blocker} />
        ))}
      </RowsCard>
    </Section>
  )
}

function BlockerRow({ blocker }: { blocker: DeletionBlocker }) {
  const { c } = useTheme()
  const { t } = useT()
  const { forward } = useChevrons()
  const route = blockerRoute(blocker)
  return (
    <Ruled>
      <Row
        onPress={route ? () => openRoute(route) : undefined}
        trailing={route && <Icon name={forward} size={18} color={c.textFaint} />}
      >
        {blocker.type !== 'support' && (
          <AppText variant="label" weight="bold" numberOfLines={1}>
            {blocker.name}
          </AppText>
        )}
        <AppText variant="caption" color={c.textDim}>
          {t(`deleteAccount.blocked.${blocker.type}`)}
        </AppText>
      </Row>
    </Ruled>
  )
}
