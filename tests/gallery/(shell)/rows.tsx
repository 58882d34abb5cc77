/*
 * Shows settings rows in their variants, with a subtitle, a coloured value, an expandable body or
 * disabled, and below them a card of plain label and value rows. Only the hours row does anything
 * when pressed: it flips the flag that it gets back as `expanded`. The other handlers are empty,
 * so the page leads nowhere.
 */
import { useState } from 'react'
import { AboutRow } from '@/components/rows/about-row'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { useT } from '@/i18n/i18n'
import { useTheme } from '@/ui/theme'
import { Button, Card, Screen } from '@/ui/ui'

/** The rows of settings pages. */
export default function Rows() {
  // Supplies the colours that set a warning subtitle and a pending version apart from ordinary
  // rows.
  const { c } = useTheme()
  const { t } = useT()
  // Starts true, so the hours row is first drawn expanded, with its button as the body; the row
  // itself doesn't own this flag.
  const [isOpen, setOpen] = useState(true)
  return (
    <Screen>
      <Section title={t('profile.account')}>
        <RowsCard>
          <SettingsRow
            icon="wifi-outline"
            title={t('wifi.pageTitle')}
            sub={t('unlock.err.btOff')}
            subColor={c.danger}
            onPress={() => {}}
          />
          <SettingsRow
            icon="arrow-up-circle-outline"
            title={t('fw.title')}
            value="37 → 38"
            valueColor={c.accent}
            valueLtr
            onPress={() => {}}
          />
          <SettingsRow
            icon="time-outline"
            title={t('hours.title')}
            value={t('common.done')}
            expanded={isOpen}
            onPress={() => setOpen(!isOpen)}
          >
            <Button title={t('common.save')} variant="secondary" onPress={() => {}} />
          </SettingsRow>
          <SettingsRow icon="people-outline" title={t('people.title')} disabled onPress={() => {}} />
        </RowsCard>
      </Section>
      <Section>
        <Card>
          <AboutRow label={t('editDevice.about.deviceId')} value="40D3E521" />
          <AboutRow label={t('fw.title')} value="38" />
        </Card>
      </Section>
    </Screen>
  )
}
