import { View } from 'react-native'
import { appVariant } from '@/i18n/app-variant'
import {
  TERMS_TEXT,
  TERMS_TEXT_APPSTORE,
  TERMS_UPDATED,
  TERMS_UPDATED_APPSTORE,
} from '@/i18n/dictionaries/terms-text'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { space, useTheme } from '@/ui/theme'
import { LegalPage } from './legal-page'

const HEADING = '## '
const BULLET = '- '

export function Terms() {
  const { c } = useTheme()
  const { t, lang } = useT()
  const [text, updated] =
    appVariant() === 'appstore' ? [TERMS_TEXT_APPSTORE, TERMS_UPDATED_APPSTORE] : [TERMS_TEXT, TERMS_UPDATED]
  return (
    <LegalPage title={t('terms.title')}>
      <AppText variant="caption" color={c.textDim}>
        {updated[lang]}
      </AppText>
      <View style={{ marginTop: space.lg }}>
        {text[lang].split('\n\n').map((paragraph, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the paragraphs never change their order
          <Paragraph key={at} text={paragraph} first={at === 0} />
        ))}
      </View>
    </LegalPage>
  )
}

function Paragraph({ text, first }: { text: string; first: boolean }) {
  const { c } = useTheme()
  const { isRTL } = useT()
  if (text.startsWith(HEADING)) {
    return (
      <AppText
        variant="label"
        weight="bold"
        role="heading"
        style={{ marginTop: first ? 0 : space.xl, marginBottom: space.xs }}
      >
        {text.slice(HEADING.length)}
      </AppText>
    )
  }
  const isList = text.startsWith(BULLET)
  const indented = isRTL ? 'paddingRight' : 'paddingLeft'
  return (
    <AppText
      variant="caption"
      color={c.textDim}
      style={[{ marginBottom: space.md }, isList && { [indented]: space.md }]}
    >
      {isList ? text.replace(/^- /gm, '• ') : text}
    </AppText>
  )
}
