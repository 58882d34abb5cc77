import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { RequestError } from '@/components/form/request-error'
import { SaveOrCancel } from '@/components/form/save-or-cancel'
import { useSaving } from '@/components/form/use-saving'
import { DoorHoursEditor } from '@/components/hours/door-hours-editor'
import { useT } from '@/i18n/lookup'
import { FormError } from '@/lib/use-busy'
import {
  alarmOutsideApplies,
  diffHours,
  hasNewHours,
  inviteHours,
  resolveDoor,
} from '@/model/access-hours/links'
import { issueMessage, lockOldNote } from '@/model/access-hours/texts'
import type { AccessHours } from '@/model/access-hours/types'
import { validateHours } from '@/model/access-hours/validation'
import { alarmSensorDoor, hoursDoors } from '@/model/people-rules/hours-doors'
import { hubKey, type Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import { BLE_HOURS_MIN_FW } from '@/protocol/firmware'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { space, useTheme } from '@/ui/theme'

interface PersonHoursProps {
  user: Person
  module: Module
  heading?: string
  /** Hears of edits that wait for "Save": 1 when there are some, -1 when they are gone. */
  onUnsaved(change: 1 | -1): void
}

/** A person's weekly hours on one hub. Only what was changed is sent. */
export function PersonHours({ user, module, heading, onUnsaved }: PersonHoursProps) {
  const { c } = useTheme()
  const { lang } = useT()
  const setAccessHours = useStore(state => state.setAccessHours)
  const firmware = useStore(state => state.deviceFw[hubKey(module)]) ?? 0
  const [edits, setEdits] = useState<AccessHours>()
  const [alarmChoice, setAlarmChoice] = useState<boolean>()
  const request = useSaving()

  const doors = hoursDoors(module, user.accessScope[module.id])
  const ids = doors.map(({ id }) => id)
  const stored = user.accessHours?.[module.id] ?? {}
  const hours = { ...stored, ...edits }
  const changes = diffHours(stored, hours)

  const alarmDoor = alarmSensorDoor(module, ids)
  const hadAlarm = user.alarmOutside?.[module.id] === true
  const alarm = alarmChoice ?? hadAlarm
  const hasAlarm = alarm && alarmOutsideApplies(hours, alarmDoor)
  const isAlarmChanged = hasAlarm !== hadAlarm && (alarmChoice !== undefined || edits !== undefined)
  const isDirty = hasNewHours(stored, changes) || isAlarmChanged
  const isOld =
    firmware > 0 && firmware < BLE_HOURS_MIN_FW && ids.some(id => resolveDoor(hours, id).length > 0)

  const hasUnsaved = isDirty && !request.busy
  const tell = useEffectEvent(onUnsaved)
  useEffect(() => {
    if (!hasUnsaved) return
    tell(1)
    return () => tell(-1)
  }, [hasUnsaved])

  function forgetEdits() {
    setEdits(undefined)
    setAlarmChoice(undefined)
    request.forgetFailure()
  }

  const save = () =>
    request.run(async () => {
      // Hours of doors that the person can't open any more stay as they are, right or wrong.
      const issue = edits && validateHours(inviteHours(hours, ids), ids)
      const problem = issue
        ? issueMessage(issue, lang)
        : await setAccessHours(user.id, module.id, changes, isAlarmChanged ? hasAlarm : undefined)
      if (problem !== undefined) throw new FormError(problem)
      forgetEdits()
    })

  if (doors.length === 0) return null
  return (
    <View style={styles.hours}>
      {heading !== undefined && (
        <AppText variant="label" weight="semi">
          {heading}
        </AppText>
      )}
      <DoorHoursEditor
        doors={doors}
        value={hours}
        onChange={request.edit(next => setEdits({ ...edits, ...diffHours(hours, next) }))}
        alarmDoor={alarmDoor}
        alarmOutside={alarm}
        onAlarmOutside={request.edit(setAlarmChoice)}
      />
      {isOld && (
        <AppText variant="caption" color={c.warmInk}>
          {lockOldNote(lang)}
        </AppText>
      )}
      <RequestError request={request} />
      {isDirty && <SaveOrCancel isSaving={request.busy} onSave={save} onCancel={forgetEdits} />}
    </View>
  )
}

const styles = StyleSheet.create({
  hours: { gap: space.sm },
})
