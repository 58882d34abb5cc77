import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { inServerTime, serverNowMs } from '@/core/session/server-clock'
import { useT } from '@/i18n/lookup'
import { fmtSinceL } from '@/i18n/time-texts'
import { repeat } from '@/lib/repeat'
import { useBusy } from '@/lib/use-busy'
import { withHouse } from '@/model/records/house'
import type { Module } from '@/model/records/module'
import { appState, haptics } from '@/platform'
import {
  ALARM_POLL_MS,
  alarmPollDue,
  alarmsFromServer,
  type DoorAlarm,
  mayTurnOff,
  sensorDoorName,
  showAlarms,
  useDoorAlarm,
} from '@/services/notices/door-alarm'
import { lastDoorPollAt } from '@/store/device/doors/doors'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { useNowTick } from '@/ui/now-tick'
import { SystemModal } from '@/ui/overlays/system-modal'
import { PressableScale } from '@/ui/pressable-scale'
import { useCoversPage, useSettled } from '@/ui/settled'
import { radius, space } from '@/ui/theme'

const RED = '#C62828'
const WHITE = '#FFFFFF'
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
  // The server's first answers may set the time right in which the alarm's age is told.
  const now = useNowTick(ALARM_POLL_MS)
  const dismiss = () => useDoorAlarm.getState().dismiss(alarm)
  const module = useStore(({ modules }) => modules.find(({ deviceId }) => deviceId === alarm.deviceId))
  const canDisarm = useStore(({ activity }) => module && mayTurnOff(alarm, module, activity))
  const houses = useHouseStore(state => state.houses)
  const { busy, run } = useBusy()
  const [failed, setFailed] = useState(false)
  useEffect(() => haptics.vibrate(VIBRATION), [])
  // A second press may follow the one that has ended another door's alarm.
  const isSettled = useSettled()
  useCoversPage(true)
  useEffect(() => {
    const note = () => {
      if (appState.current() === 'active') useDoorAlarm.getState().noteSeen(alarm)
    }
    note()
    return appState.subscribe(note)
  }, [alarm])

  const disarm = (hub: Module) =>
    run(async () => {
      setFailed(false)
      const problem = await useStore.getState().setDoorArmed(hub.id, false)
      setFailed(problem !== undefined)
      if (problem === undefined) dismiss()
    })
  // A push names the door as the server does, in whatever language.
  const door = (module && sensorDoorName(module)) || alarm.door || t('alarm.overlay.door')
  const since = fmtSinceL(alarm.at, lang, inServerTime(now))
  return (
    <SystemModal visible animationType="fade" onRequestClose={isSettled ? dismiss : undefined}>
      <View
        role="alertdialog"
        // Said first as it comes.
        aria-label={`${t('alarm.overlay.title')} · ${t('alarm.overlay.body', { door })}`}
        style={[styles.page, !isSettled && { pointerEvents: 'none' }]}
      >
        <ScrollView style={styles.news} contentContainerStyle={styles.content}>
          <Icon name="warning" size={72} color={WHITE} />
          <AppText variant="hero" weight="bold" color={WHITE} center>
            {t('alarm.overlay.title')}
          </AppText>
          <AppText variant="heading" color={WHITE} center>
            {t('alarm.overlay.body', { door })}
          </AppText>
          <AppText color={WHITE} center>
            {module ? withHouse(since, module.houseId, houses) : since}
          </AppText>
        </ScrollView>
        <AlarmButton title={t('alarm.overlay.seen')} filled onPress={dismiss} />
        {module && canDisarm && (
          <AlarmButton title={t('alarm.overlay.disarm')} disabled={busy} onPress={() => disarm(module)} />
        )}
        {failed && (
          <AppText color={WHITE} center role="alert">
            {t('alarm.err.failed')}
          </AppText>
        )}
      </View>
    </SystemModal>
  )
}

interface AlarmButtonProps {
  title: string
  filled?: boolean
  disabled?: boolean
  onPress(): void
}

/** The alarm looks the same in every theme, and so do its buttons. */
const AlarmButton = ({ title, filled = false, disabled = false, onPress }: AlarmButtonProps) => (
  <PressableScale
    role="button"
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={[styles.button, filled && { backgroundColor: WHITE }, disabled && { opacity: 0.5 }]}
  >
    <AppText weight="bold" color={filled ? RED : WHITE} center>
      {title}
    </AppText>
  </PressableScale>
)

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', gap: space.md, padding: space.xl, backgroundColor: RED },
  /** Scrolls where large letters need it: the buttons stay in sight. */
  news: { flexGrow: 0, flexShrink: 1, marginBottom: space.xl },
  content: { alignItems: 'center', gap: space.lg },
  button: {
    minHeight: 54,
    justifyContent: 'center',
    paddingHorizontal: space.xl,
    paddingVertical: space.sm,
    borderWidth: 2,
    borderColor: WHITE,
    borderRadius: radius.full,
  },
})
