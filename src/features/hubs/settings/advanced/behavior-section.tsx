import { ChipRow } from '@/components/form/chip-row'
import { DurationChips } from '@/components/output-timing/duration-chips'
import { PageRow } from '@/components/rows/page-row'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { useT } from '@/i18n/lookup'
import { fmtDuration } from '@/i18n/time-texts'
import type { Module } from '@/model/records/module'
import { MAX_PULSE_MS, RELAY_MIN_PULSE_MS } from '@/protocol/commands'
import type { HubValues } from './edits'

const PRESS_MS = [500, 1000, 1500, 2000, 3000, 5000]
const COOLDOWN_S = [0, 5, 10, 20, 30, 60]
const COOLDOWN_MAX_S = 3600

interface BehaviorSectionProps {
  module: Module
  /** Without them there is no main door whose times could be changed. */
  values?: HubValues
  onEdit(change: Partial<HubValues>): void
  openRow?: string
  onToggle(row: 'pulse' | 'cooldown'): void
}

/** When and how the main door opens. */
export function BehaviorSection({ module, values, onEdit, openRow, onToggle }: BehaviorSectionProps) {
  const { t, lang } = useT()
  const cooldownText = (seconds: number) =>
    seconds === 0 ? t('garage.off') : fmtDuration(seconds * 1000, lang)
  return (
    <Section title={t('editDevice.sect.behavior')}>
      <RowsCard>
        <PageRow
          page={`/(app)/calibrate?id=${module.id}`}
          icon="navigate-outline"
          title={t('editDevice.link.calibrate')}
        />
        {values && (
          <>
            <SettingsRow
              icon="time-outline"
              title={t('doorPulse.title')}
              value={fmtDuration(values.doorPulseMs, lang)}
              expanded={openRow === 'pulse'}
              onPress={() => onToggle('pulse')}
            >
              <ChipRow label={t('doorPulse.hint')}>
                <DurationChips
                  label={t('doorPulse.title')}
                  value={values.doorPulseMs}
                  presets={PRESS_MS}
                  fmt={ms => fmtDuration(ms, lang)}
                  onChange={doorPulseMs => onEdit({ doorPulseMs })}
                  min={RELAY_MIN_PULSE_MS}
                  max={MAX_PULSE_MS}
                  unit={t('unit.ms')}
                />
              </ChipRow>
            </SettingsRow>
            <SettingsRow
              icon="hourglass-outline"
              title={t('cooldown.title')}
              value={cooldownText(values.unlockCooldownSecs)}
              expanded={openRow === 'cooldown'}
              onPress={() => onToggle('cooldown')}
            >
              <ChipRow label={t('cooldown.hint')}>
                <DurationChips
                  label={t('cooldown.title')}
                  value={values.unlockCooldownSecs}
                  presets={COOLDOWN_S}
                  fmt={cooldownText}
                  onChange={unlockCooldownSecs => onEdit({ unlockCooldownSecs })}
                  min={0}
                  max={COOLDOWN_MAX_S}
                />
              </ChipRow>
            </SettingsRow>
          </>
        )}
      </RowsCard>
    </Section>
  )
}
