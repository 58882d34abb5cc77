import { StyleSheet, View } from 'react-native'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { type AppLang, LANGUAGES } from '@/i18n/language'
import { useT } from '@/i18n/lookup'
import { useSettings } from '@/settings/settings-store'
import { Chip } from '@/ui/chip'
import { isTextLarge } from '@/ui/large-text'
import { MirroredRow } from '@/ui/mirrored-row'
import { Segmented } from '@/ui/segmented'
import { space } from '@/ui/theme'

const THEMES = ['auto', 'light', 'dark'] as const

/** Each in its own language: nobody has to read the other one to get out of it. */
const NAMES: Record<AppLang, string> = { en: 'English', fa: 'فارسی' }

/** How the app looks, and what it speaks. */
export function PreferencesSection() {
  const { t, lang, setLang } = useT()
  const themeMode = useSettings(settings => settings.themeMode)
  const setThemeMode = useSettings(settings => settings.setThemeMode)
  const languages = (
    <MirroredRow style={styles.languages}>
      {LANGUAGES.map(code => (
        <Chip key={code} size="sm" label={NAMES[code]} active={code === lang} onPress={() => setLang(code)} />
      ))}
    </MirroredRow>
  )
  // Beside large names there is no room for the title.
  const areBelow = isTextLarge()
  return (
    <Section title={t('profile.prefs')}>
      <RowsCard>
        <SettingsRow icon="moon-outline" title={t('theme.appearance')} />
        <View style={styles.below}>
          <Segmented
            options={THEMES.map(value => ({ value, label: t(`theme.${value}`) }))}
            value={themeMode}
            onChange={setThemeMode}
          />
        </View>
        <SettingsRow
          icon="globe-outline"
          title={t('profile.language')}
          trailing={areBelow ? undefined : languages}
        />
        {areBelow && <View style={styles.below}>{languages}</View>}
      </RowsCard>
    </Section>
  )
}

const styles = StyleSheet.create({
  below: { paddingBottom: space.md },
  languages: { flexWrap: 'wrap', justifyContent: 'flex-end', gap: space.sm },
})
