import { StyleSheet } from 'react-native'
import { AboutRow } from '@/components/rows/about-row'
import { inDigits } from '@/i18n/digits'
import { ltrIsolate } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import {
  parseInfoBoot,
  parseInfoFwVersion,
  parseInfoKeyCount,
  parseInfoUptime,
  parseInfoVersion,
} from '@/protocol/info-text'
import { AppText } from '@/ui/app-text'
import { Card } from '@/ui/list'
import { space, useTheme } from '@/ui/theme'

/** The board has started because its supply sagged. */
const BOOT_BROWNOUT = 9

/** What a board counts of itself. */
export function Readout({ info }: { info: string | undefined }) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const text = info ?? ''
  const [reason = 0, before = 0, upS, heap, fast] = parseInfoBoot(text)?.split('.').map(Number) ?? []
  const shown = (value: string) => (info === undefined ? '—' : ltrIsolate(inDigits(value, lang)))
  return (
    <Card style={styles.card}>
      <AboutRow
        label={t('bench.keys')}
        value={shown(`${parseInfoKeyCount(text)} · v${parseInfoVersion(text)}`)}
      />
      <AboutRow label="fw" value={shown(String(parseInfoFwVersion(text) || '—'))} />
      <AboutRow label={t('bench.uptime')} value={shown(`${parseInfoUptime(text)}s`)} />
      {heap !== undefined && (
        <AboutRow label={t('bench.boot')} value={shown(`${reason} · ${before}/${upS}s/${heap} · ×${fast}`)} />
      )}
      {[reason, before].includes(BOOT_BROWNOUT) && (
        <AppText variant="caption" color={c.warmInk}>
          {t('bench.brownout')}
        </AppText>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: space.sm } })
