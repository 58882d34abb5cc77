/*
 * Shows the door hours editor for three doors and for a single one, and a ranges editor inside a
 * sheet. Each editor is controlled: it gets its value from state here and hands back a whole new
 * one. The sheet has its own flag, apart from the ranges it edits.
 */
import { useState } from 'react'
import { ScrollView } from 'react-native'
import { DoorHoursEditor } from '@/components/hours/door-hours-editor'
import { RangesEditor } from '@/components/hours/ranges-editor'
import { useT } from '@/i18n/i18n'
import { type AccessHours, ALARM_TIME_PRESETS, newAlarmRange } from '@/model/access-hours'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { space } from '@/ui/theme'
import { AppText, Button, Card, Screen } from '@/ui/ui'

/**
 * The end, 420, is lower than the start, 1380, while in `OFFICE` the start is the lower one, so
 * the editor meets both orders.
 */
const NIGHT = { days: 127, start: 1380, end: 420 }
const OFFICE = { days: 31, start: 540, end: 1020 }

/** The editors as a person's page, an invitation and the sheet of a door show them. */
export default function Hours() {
  const { t } = useT()
  // Three cases at once: door 41 has its own ranges, 42 points to 41, and 43 has no entry. The
  // numeric keys become strings, so they match the ids.
  const [building, setBuilding] = useState<AccessHours>({ 41: [OFFICE, NIGHT], 42: { same_as: '41' } })
  const [single, setSingle] = useState<AccessHours>({})
  const [alarm, setAlarm] = useState(false)
  const [sheet, setSheet] = useState(false)
  // The state lives in the page, so edits outlast the closing of the sheet. `newAlarmRange` also
  // makes the ranges added later.
  const [armed, setArmed] = useState([newAlarmRange()])
  return (
    <Screen contentStyle={{ gap: space.md }}>
      <AppText variant="label" weight="semi">
        {t('hours.title')}
      </AppText>
      <Card>
        <DoorHoursEditor
          doors={[
            { id: '41', label: t('place.building') },
            { id: '42', label: t('place.parking') },
            { id: '43', label: t('place.shop') },
          ]}
          value={building}
          onChange={setBuilding}
          alarmDoor="41"
          alarmOutside={alarm}
          onAlarmOutside={setAlarm}
        />
      </Card>
      <Card>
        <DoorHoursEditor doors={[{ id: '51', label: t('place.home') }]} value={single} onChange={setSingle} />
      </Card>
      <Button title={t('arm.hours.set')} onPress={() => setSheet(true)} />
      <GlassSheet visible={sheet} onClose={() => setSheet(false)} title={t('arm.hours.title')}>
        <ScrollView>
          <RangesEditor
            ranges={armed}
            onChange={setArmed}
            presets={ALARM_TIME_PRESETS}
            makeRange={newAlarmRange}
          />
        </ScrollView>
      </GlassSheet>
    </Screen>
  )
}
