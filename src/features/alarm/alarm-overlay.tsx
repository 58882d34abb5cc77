import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { inServerTime, serverNowMs } from '@/core/session/server-clock'
import { fmtSinceL, useT } from '@/i18n/i18n'
import { repeat } from '@/lib/repeat'
import { useBusy } from '@/lib/use-busy'
import { appState, haptics } from '@/platform'
import {
  ALARM_POLL_MS,
  alarmPollDue,
  alarmsFromServer,
  type DoorAlarm,
  showAlarms,
  useDoorAlarm,
} from '@/services/door-alarm'
import { lastDoorPollAt } from '@/store/device/doors'
import { useStore } from '@/store/device-store'
import { Icon } from '@/ui/icon'
import { useMinuteTick } from '@/ui/now-tick'
import { SystemModal } from '@/ui/overlays/system-modal'
import { space } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'

const RED = '#C62828'
const VIBRATION = [0, 700, 500]

/** The alarm of a door, above everything else. */
export function AlarmOverlay() {
  useAlarmWatch()
  const alarm = useDoorAlarm(({ current }) => current)
  // Each alarm has a dialog of its own: the failure of one says nothing about the next.
  return alarm && <Alarm key={`${alarm.deviceId} ${alarm.at}`} alarm={alarm} />
}

/** Keeps the doors that may raise an alarm in view, and shows what they raise. */
function useAlarmWatch() {
  const isArmed = useStore(({ serverDoor }) => Object.values(serverDoor).some(({ armed }) => armed))
  useEffect(() => {
    if (!isArmed) return
    return repeat(async () => {
      const { serverDoor, pollDoors } = useStore.getState()
      if (appState.current() === 'active' && alarmPollDue(serverDoor, lastDoorPollAt(), Date.now()))
        await pollDoors()
    }, ALARM_POLL_MS)
  }, [isArmed])

  const serverDoor = useStore(state => state.serverDoor)
  const modules = useStore(state => state.modules)
  useEffect(() => {
    void showAlarms(() => alarmsFromServer(serverDoor, modules, useDoorAlarm.getState().seen, serverNowMs()))
  }, [serverDoor, modules])
}

function Alarm({ alarm }: { alarm: DoorAlarm }) {
  const { t, lang } = useT()
  const now = useMinuteTick()
  const dismiss = useDoorAlarm(({ dismiss }) => dismiss)
  const moduleId = useStore(({ modules }) => modules.find(({ deviceId }) => deviceId === alarm.deviceId)?.id)
  const { busy, run } = useBusy()
  const [failed, setFailed] = useState(false)
  useEffect(() => haptics.vibrate(VIBRATION), [])

  const disarm = (id: string) =>
    run(async () => {
      setFailed(false)
      const problem = await useStore.getState().setDoorArmed(id, false)
      if (problem === undefined) dismiss()
      else setFailed(true)
    })

  return (
    <SystemModal visible animationType="fade" onRequestClose={dismiss}>
      <ScrollView style={styles.page} contentContainerStyle={styles.content} role="alertdialog">
        <Icon name="warning" size={72} color="#FFFFFF" />
        <AppText variant="hero" weight="bold" color="#FFFFFF" center>
          {t('alarm.overlay.title')}
        </AppText>
        <AppText variant="heading" color="#FFFFFF" center>
          {t('alarm.overlay.body', { door: alarm.door || t('alarm.overlay.door') })}
        </AppText>
        <AppText color="#FFFFFF" center>
          {fmtSinceL(alarm.at, lang, inServerTime(now))}
        </AppText>
        <View style={styles.buttons}>
          <Button title={t('alarm.overlay.seen')} variant="secondary" onPress={dismiss} />
          {moduleId !== undefined && (
            <Button
              title={t('alarm.overlay.disarm')}
              variant="danger"
              disabled={busy}
              onPress={() => disarm(moduleId)}
            />
          )}
          {failed && (
            <AppText color="#FFFFFF" center role="alert">
              {t('alarm.err.failed')}
            </AppText>
          )}
        </View>
      </ScrollView>
    </SystemModal>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: RED },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.lg, padding: space.xl },
  buttons: { alignSelf: 'stretch', gap: space.md, marginTop: space.xl },
})
