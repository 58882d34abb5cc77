import { useDoor, useDoorPoll } from '@/components/device/use-door'
import { useT } from '@/i18n/i18n'
import { endpointStateKey } from '@/model/door-state/door-position'
import { doorLine } from '@/model/door-state/door-texts'
import type { Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { DetailHeader, GlassScreen } from '@/ui/glass'
import { useTheme } from '@/ui/theme'
import { AppText, Card, Row } from '@/ui/ui'

/** The doors and how they stand. */
export function Home() {
  const { t } = useT()
  const modules = useStore(state => state.modules)
  useDoorPoll()
  return (
    <GlassScreen tabBar>
      <DetailHeader title={t('tab.home')} />
      {modules.map(module => (
        <Hub key={module.id} module={module} />
      ))}
    </GlassScreen>
  )
}

function Hub({ module }: { module: Module }) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const { door, now } = useDoor(module)
  return (
    <Card style={{ marginBottom: 12 }}>
      <AppText weight="bold">{module.name}</AppText>
      {module.endpoints.map(endpoint => (
        <Row key={endpoint.id}>
          <AppText>{endpoint.label}</AppText>
          <AppText variant="caption" color={c.textDim}>
            {doorLine(endpointStateKey(module, endpoint, door, now), door, now, t, lang)}
          </AppText>
        </Row>
      ))}
    </Card>
  )
}
