import { StyleSheet, View } from 'react-native'
import { useReach } from '@/components/device/tile/use-reach'
import { ArtWell } from '@/components/device/well/art-well'
import { artFor } from '@/components/device/well/pictures'
import { Ruled } from '@/components/rows/section'
import { useSilentSensors, watchedDoorLabel } from '@/components/silent-sensors'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { KIND_ORDER } from '@/model/doors/tile-order'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import { openRoute } from '@/navigation/open-route'
import { AppText } from '@/ui/app-text'
import { Dot, ReachBadge } from '@/ui/badges'
import { Icon } from '@/ui/icon'
import { Row } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { glassWell, radius, space, useTheme } from '@/ui/theme'

const WELL = 48

/** One hub, with the picture of what it opens. */
export function HubRow({ module }: { module: Module }) {
  const { id, endpoints, needsSetup } = module
  const { dark, c } = useTheme()
  const { t } = useT()
  const via = useReach(module)
  const [first] = [...endpoints].sort((a, b) => KIND_ORDER.indexOf(a.kind) - KIND_ORDER.indexOf(b.kind))
  const [only, ...others] = endpoints
  const endpoint = only && others.length === 0 && only.endpointId > 0 ? String(only.endpointId) : undefined
  return (
    <Ruled>
      <Row
        onPress={() =>
          openRoute({ pathname: '/(app)/edit-device', params: endpoint ? { id, endpoint } : { id } })
        }
        leading={
          <ArtWell
            source={artFor(first ?? { kind: 'entrance' }, dark)}
            width={WELL}
            height={WELL}
            radius={radius.cardInner}
            pad={5}
          />
        }
        trailing={<Forward />}
      >
        <MirroredRow style={styles.name}>
          <AppText variant="label" weight="bold" numberOfLines={1} style={styles.text}>
            {moduleDisplayName(module)}
          </AppText>
          {via && !needsSetup && <ReachBadge via={via} size={11} />}
        </MirroredRow>
        {needsSetup && (
          <AppText variant="caption" color={c.textDim}>
            {t('home.needsSetup')}
          </AppText>
        )}
      </Row>
    </Ruled>
  )
}

/** The door sensor of the hub in the row above. */
export function SensorRow({ module }: { module: Module }) {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const door = watchedDoorLabel(module)
  const isSilent = useSilentSensors([module]).length > 0
  const end = useRowDir() === 'row' ? styles.right : styles.left
  return (
    <Ruled>
      <Row
        onPress={() => openRoute({ pathname: '/(app)/sensor', params: { id: module.id } })}
        leading={
          <View style={[glassWell(theme, radius.cardInner), styles.well]}>
            <Icon name="radio-outline" size={22} color={c.accent} />
            {isSilent && (
              <View style={[styles.dot, end]}>
                <Dot size={9} color={c.warmInk} />
              </View>
            )}
          </View>
        }
        trailing={<Forward />}
      >
        <AppText variant="label" weight="bold" numberOfLines={1}>
          {t('devices.sensor')}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {door === undefined ? t('editDevice.sensorDoor.unset') : t('devices.sensorOn', { door })}
        </AppText>
        {isSilent && (
          <AppText variant="caption" color={c.warmInk}>
            {t('sensor.silent.badge')}
          </AppText>
        )}
      </Row>
    </Ruled>
  )
}

function Forward() {
  const { c } = useTheme()
  return <Icon name={useChevrons().forward} size={18} color={c.textFaint} />
}

const styles = StyleSheet.create({
  name: { flexWrap: 'wrap', alignItems: 'center', columnGap: space.sm },
  text: { flexShrink: 1 },
  well: { width: WELL, height: WELL, alignItems: 'center', justifyContent: 'center' },
  dot: { position: 'absolute', top: 5 },
  right: { right: 5 },
  left: { left: 5 },
})
