import { View } from 'react-native'
import { useLangStore } from '@/i18n/i18n'
import { Icon } from '@/ui/icon'
import { MciIcon } from '@/ui/icon-subset'
import { useTheme } from '@/ui/theme'
import { AppText, Avatar, BackButton, Button, Card, PhoneText, Row, Screen, StatusDot } from '@/ui/ui'

const PHONE = '+98 912 345 6789'
const DEVICE = 'Hub'
const sample = { en: 'Front door opened', fa: 'درِ ورودی باز شد، گچ‌پژ' }

export default function Page() {
  const lang = useLangStore(s => s.lang)
  const { c } = useTheme()
  return (
    <Screen contentStyle={{ gap: 12 }}>
      <BackButton />
      {(['hero', 'title', 'heading', 'body', 'label', 'caption'] as const).map(v => (
        <AppText key={v} variant={v} weight="bold">
          {sample[lang]}
        </AppText>
      ))}
      <AppText color={c.textDim}>{sample[lang]}</AppText>
      <PhoneText>{PHONE}</PhoneText>
      <Card>
        <Row
          leading={<Avatar name="Sara" />}
          trailing={<Icon name="chevron-forward" size={20} color={c.textDim} />}
          onPress={() => {}}
        >
          <AppText weight="semi">{lang === 'fa' ? 'سارا احمدی' : 'Sara Ahmadi'}</AppText>
          <StatusDot color={c.ok} label="Online" />
        </Row>
        <Row leading={<Avatar name="علی" />}>
          <AppText>{DEVICE}</AppText>
        </Row>
        <Row leading={<Avatar name="+98912" />}>
          <AppText>{DEVICE}</AppText>
        </Row>
      </Card>
      <View style={{ flexDirection: 'row', gap: 12 }}>
        <Button title="Cancel" variant="secondary" style={{ flex: 1 }} />
        <Button title="Open" style={{ flex: 1 }} />
      </View>
      <Button title="Delete" variant="danger" icon={<Icon name="trash-outline" size={18} color="#fff" />} />
      <Button title="Loading" loading />
      <Button title="Disabled" disabled />
      <Button title="Ghost" variant="ghost" />
      <View style={{ flexDirection: 'row' }}>
        <MciIcon name="wifi-strength-3-lock" size={22} color={c.text} />
        <Icon name="lock-open" size={22} color={c.text} />
        <Icon name="wifi" size={22} color={c.text} />
      </View>
    </Screen>
  )
}
