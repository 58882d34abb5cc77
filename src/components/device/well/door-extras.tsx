import { useRouter } from 'expo-router'
import { Pressable, type StyleProp, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { hasDoorContact } from '@/model/door-state/door-position'
import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'
import { DoorStatus } from '../pill/DoorStatus'

interface DoorExtrasProps {
  module: Module
  endpoint: Endpoint
  door: DoorObservation | undefined
  /** The door may have moved since it was read. */
  isOld?: boolean
}

/** Under a single door's card: what its sensor says, or the sensor that the hub has just heard. */
export function DoorExtras({ module, endpoint, door, isOld }: DoorExtrasProps) {
  if (!door || !hasDoorContact(endpoint)) return null
  const { open, silent } = door
  const hasStatus = open != null ? !isOld : !door.lastKnown && door.paired === true
  const hasCandidate = door.candidate === true && !door.paired && mayAddSensor(module)
  if (!hasStatus && !hasCandidate) return null
  return (
    <MirroredRow
      style={{
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'center',
        gap: space.sm,
        marginTop: space.sm,
      }}
    >
      {hasStatus && (
        <DoorStatus open={silent ? null : open} live={door.live === true} pending={!silent && door.pending} />
      )}
      {hasCandidate && <AddSensorChip hub={module.id} />}
    </MirroredRow>
  )
}

const mayAddSensor = ({ myCanManageSettings, endpoints, hiddenKinds }: Module) =>
  myCanManageSettings && !hiddenKinds.includes('car') && !endpoints.some(({ kind }) => kind === 'car')

function AddSensorChip({ hub, style }: { hub: string; style?: StyleProp<ViewStyle> }) {
  const router = useRouter()
  const theme = useTheme()
  const { accent } = theme.c
  const { t } = useT()
  const flexDirection = useRowDir()
  return (
    <Pressable
      role="button"
      aria-label={t('door.sensorFound')}
      hitSlop={6}
      onPress={() => router.push({ pathname: '/(app)/add-sensor', params: { lock: hub } })}
      style={({ pressed }) => [
        glassSurface(theme, radius.full),
        {
          flexDirection,
          alignItems: 'center',
          gap: 6,
          minHeight: 32,
          paddingHorizontal: 11,
          opacity: pressed ? 0.7 : 1,
        },
        style,
      ]}
    >
      <Icon name="add-circle-outline" size={14} color={accent} />
      <AppText variant="caption" weight="semi" color={accent} style={{ flexShrink: 1 }}>
        {t('door.sensorFound')}
      </AppText>
    </Pressable>
  )
}
