/*
 * Switches language and theme mode in stores that outlive the page, shows a few translated
 * samples, and lists buttons that lead to other pages. A choice in a segmented control goes to a
 * store setter, comes back through the hooks and redraws the samples. The sample date counts
 * months from zero, so it is 20 March 20:45 UTC, which is already 00:15 on 21 March in Tehran: the
 * two zones disagree on the day.
 */
import { type Href, useRouter } from 'expo-router'
import { fmtDateL, formatCountdown, useLangStore, useT } from '@/i18n/i18n'
import { useSettings } from '@/settings/settings-store'
import { GlassCard, GlassScreen } from '@/ui/glass'
import { space } from '@/ui/theme'
import { AppText, Button, Segmented } from '@/ui/ui'

/** Shortly after the Persian new year began in Tehran. */
const NEW_YEAR = Date.UTC(2026, 2, 20, 20, 45)

/** The route types know the app's pages only. */
const PAGES = [
  '/arrange',
  '/controls',
  '/doors',
  '/expiry',
  '/hours',
  '/measures',
  '/outside',
  '/messages',
  '/nearby',
  '/rows',
  '/tiles',
  '/wells',
].map(page => page as Href)

/** Where language and look are switched for all pages of the gallery. */
export default function Words() {
  // `lang` is both the selected option of the first control and the argument of the date and
  // countdown formatters, so the samples follow the switch.
  const { t, lang } = useT()
  // Pages are pushed, not replaced, so going back returns here.
  const router = useRouter()
  const setLang = useLangStore(s => s.setLang)
  // The page keeps no copy of the mode; the control shows what the store holds.
  const themeMode = useSettings(s => s.themeMode)
  const setThemeMode = useSettings(s => s.setThemeMode)
  return (
    <GlassScreen tabBar contentStyle={{ gap: space.lg }}>
      <GlassCard style={{ padding: space.lg, gap: space.md }}>
        <Segmented
          options={[
            { value: 'en', label: 'English' },
            { value: 'fa', label: 'فارسی' },
          ]}
          value={lang}
          onChange={setLang}
        />
        <Segmented
          options={[
            { value: 'auto', label: t('theme.auto') },
            { value: 'light', label: t('theme.light') },
            { value: 'dark', label: t('theme.dark') },
          ]}
          value={themeMode}
          onChange={setThemeMode}
        />
      </GlassCard>
      <GlassCard style={{ padding: space.lg, gap: space.md }}>
        <AppText variant="title" weight="bold">
          {t('onb.control.title')}
        </AppText>
        <AppText>{fmtDateL(NEW_YEAR, lang)}</AppText>
        <AppText>{t('activity.daysAgo', { n: 12 })}</AppText>
        <AppText>{formatCountdown(605, lang)}</AppText>
      </GlassCard>
      {PAGES.map(page => (
        <Button
          key={String(page)}
          title={String(page)}
          variant="secondary"
          onPress={() => router.push(page)}
          fullWidth
        />
      ))}
    </GlassScreen>
  )
}
