import { type Href, useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { GoneFromDevice } from '@/components/gone'
import { PageRow } from '@/components/rows/page-row'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { useDoorsAtRest } from '@/components/use-doors-at-rest'
import { useT } from '@/i18n/lookup'
import {
  canEditDoors,
  doorChannelAvailability,
  doorsNeedingPairing,
  storedDoors,
} from '@/model/doors/door-channel'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { orphanHouseId } from '@/model/records/house'
import type { Module } from '@/model/records/module'
import { useGoBack } from '@/navigation/go-back'
import { openRoute } from '@/navigation/open-route'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { GlassScreen } from '@/ui/glass-screen'
import { space } from '@/ui/theme'
import { DoorEditSheet } from '../doors/edit/door-edit-sheet'
import { useDeviceRemoval } from '../removal/device-removal'
import { AddDoorSheet } from './add-door-sheet'
import { DeviceSection } from './device-section'
import { DoorsSection } from './doors-section'
import { NewHubNote } from './new-hub-note'

const ADVANCED = '/(app)/device-advanced'

/** Looks after one hub; for one that nobody has set up yet, the page where it gets its first door. */
export function DeviceSettings() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  const module = useStore(({ modules }) => modules.find(candidate => candidate.id === id))
  return module ? <Settings key={id} module={module} /> : <GoneFromDevice />
}

function Settings({ module }: { module: Module }) {
  const { id, needsSetup } = module
  const { t } = useT()
  const goBack = useGoBack()
  const { endpoint, edit } = useLocalSearchParams<{ endpoint?: string; edit?: string }>()
  const doors = storedDoors(module.endpoints)
  const mayEdit = canEditDoors(module)
  const free = doorChannelAvailability(module.endpoints)
  const mayAdd = mayEdit && (free.relay || free.remote)
  const [edited, setEdited] = useState(mayEdit && edit === '1' ? endpoint : undefined)
  const [isAdding, setAdding] = useState(false)
  const removal = useDeviceRemoval(module, doors)
  // Somebody may go to the gate's motor to teach its receiver.
  useDoorsAtRest(mayEdit && doorsNeedingPairing(doors).length > 0)
  useEffect(() => {
    void useStore.getState().refreshFirmwareLatest()
  }, [])

  return (
    <GlassScreen>
      <DetailHeader
        title={t(needsSetup ? 'editDevice.titleNew' : 'editDevice.title')}
        subtitle={needsSetup ? t('editDevice.subNew') : moduleDisplayName(module)}
        onBack={goBack}
      />
      {needsSetup && <NewHubNote />}
      {mayEdit && (
        <DoorsSection
          module={module}
          doors={doors}
          onEdit={({ endpointId }) => setEdited(String(endpointId))}
          onAdd={mayAdd ? () => setAdding(true) : undefined}
        />
      )}
      {!needsSetup && <DeviceSection module={module} />}
      {!needsSetup && <AccessSection module={module} endpoint={endpoint} />}
      <Section>
        <RowsCard>
          <PageRow page={`${ADVANCED}?id=${id}`} icon="options-outline" title={t('setup.advanced')} />
        </RowsCard>
      </Section>
      {needsSetup && (
        <Button
          title={t('editDevice.saveNew')}
          fullWidth
          // Once it has a door, the hub counts as set up.
          onPress={() => setAdding(true)}
          style={styles.button}
        />
      )}
      {!needsSetup && module.myRole === 'owner' && (
        <Button
          title={t('editDevice.remove')}
          variant="danger"
          fullWidth
          loading={removal.removing}
          onPress={removal.askRemoveDevice}
          style={styles.button}
        />
      )}
      <DoorEditSheet
        module={module}
        door={doors.find(({ endpointId }) => String(endpointId) === edited)}
        onClose={() => setEdited(undefined)}
        onAdvanced={({ endpointId }) => {
          setEdited(undefined)
          openRoute({ pathname: ADVANCED, params: { id, endpoint: String(endpointId) } })
        }}
      />
      <AddDoorSheet module={module} visible={isAdding} onClose={() => setAdding(false)} />
      {removal.modals}
    </GlassScreen>
  )
}

/** Who can open the hub's doors, and who has: pages of the house that it belongs to. */
function AccessSection({ module, endpoint }: { module: Module; endpoint?: string }) {
  const { t } = useT()
  const houses = useHouseStore(state => state.houses)
  const { endpoints, houseId = orphanHouseId(houses) } = module
  const open = (route: Href) => {
    if (houseId !== undefined) useHouseStore.getState().select(houseId)
    openRoute(route)
  }
  const [only, ...others] = endpoints
  const door =
    endpoints.find(({ endpointId }) => String(endpointId) === endpoint) ??
    (others.length === 0 ? only : undefined)
  return (
    <Section title={t('editDevice.sect.access')}>
      <RowsCard>
        <SettingsRow
          icon="people-outline"
          title={t('editDevice.link.people')}
          onPress={() => open('/(app)/(tabs)/people')}
        />
        <SettingsRow
          icon="time-outline"
          title={t('editDevice.link.activity')}
          onPress={() =>
            open({ pathname: '/(app)/(tabs)/activity', params: door ? { endpoint: door.id } : {} })
          }
        />
      </RowsCard>
    </Section>
  )
}

const styles = StyleSheet.create({
  button: { marginTop: space.xl },
})
