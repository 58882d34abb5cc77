import { StyleSheet, View } from 'react-native'
import { RowsCard, Section } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { type AppLang, useRowDir, useT } from '@/i18n/i18n'
import { useSettings } from '@/settings/settings-store'
import { Chip } from '@/ui/glass'
import { space } from '@/ui/theme'
import { Segmented } from '@/ui/ui'

const THEMES = ['auto', 'light', 'dark'] as const

/** Each in its own language: nobody has to read the other one to get out of it. */
const LANGUAGES: [AppLang, string][] = [
  ['en', 'English'],
  ['fa', 'فارسی'],
]

/** How the app looks, and what it speaks. */
export function PreferencesSection() {
  const { t, lang, setLang } = useT()
  const themeMode = useSettings(settings => settings.themeMode)
  const setThemeMode = useSettings(settings => settings.setThemeMode)
  const flexDirection = useRowDir()
  return (
    <Section title={t('profile.prefs')}>
      <RowsCard>
        <SettingsRow icon="moon-outline" title={t('theme.appearance')} />
        <View style={styles.themes}>
          <Segmented
            options={THEMES.map(value => ({ value, label: t(`theme.${value}`) }))}
            value={themeMode}
            onChange={setThemeMode}
          />
        </View>
        <SettingsRow
          icon="globe-outline"
          title={t('profile.language')}
          trailing={
            <View style={[styles.languages, { flexDirection }]}>
              {LANGUAGES.map(([code, name]) => (
                <Chip
                  key={code}
                  size="sm"
                  label={name}
                  active={code === lang}
                  onPress={() => setLang(code)}
                />
              ))}
            </View>
          }
        />
      </RowsCard>
    </Section>
  )
}

const styles = StyleSheet.create({
  themes: { paddingBottom: space.md },
  // Large text puts them below each other, or it would leave no room for the title.
  languages: { maxWidth: '50%', flexWrap: 'wrap', justifyContent: 'flex-end', gap: space.sm },
})
