/*
 * Puts code inputs, text fields, toggles and a segmented control on one page in differing states:
 * empty, partly filled, invalid, disabled. Each controlled input reads a local state value and
 * writes it back through its setter, so the values last only as long as the page and are sent
 * nowhere.
 */
import { useState } from 'react'
import { useT } from '@/i18n/i18n'
import { AuthField } from '@/ui/auth-field'
import { CodeInput } from '@/ui/code-input'
import { space } from '@/ui/theme'
import { AppText, Card, Row, Screen, Segmented, Toggle } from '@/ui/ui'

/**
 * Each literal is an option's value and also the end of its translation key: 'dark' is labelled by
 * `theme.dark`.
 */
const looks = ['auto', 'light', 'dark'] as const

export default function Controls() {
  const { t } = useT()
  const [phone, setPhone] = useState('')
  const [password, setPassword] = useState('')
  const [code, setCode] = useState('')
  // Starts with four characters while its input has a length of six, so it opens partly filled.
  const [pin, setPin] = useState('1234')
  const [lock, setLock] = useState(false)
  // The disabled guest toggle is given this setter as well, but its bare `value` is a constant
  // true, so it doesn't follow `near`.
  const [near, setNear] = useState(true)
  const [look, setLook] = useState<(typeof looks)[number]>('auto')
  return (
    <Screen contentStyle={{ gap: space.md }}>
      <CodeInput value={code} onChange={setCode} aria-label={t('keypad.pin.empty')} />
      <CodeInput value={pin} onChange={setPin} length={6} secret aria-label={t('transmitter.pin.title')} />
      <AuthField
        value={phone}
        onChangeText={setPhone}
        placeholder={t('login.phone.placeholder')}
        keyboardType="phone-pad"
        mt={space.sm}
      />
      <AuthField
        value={password}
        onChangeText={setPassword}
        placeholder={t('login.password.placeholder')}
        revealable
      />
      <AuthField placeholder={t('house.name.placeholder')} invalid />
      <Card style={{ paddingVertical: space.xs }}>
        <Row trailing={<Toggle aria-label={t('lock.toggle')} value={lock} onValueChange={setLock} />}>
          <AppText variant="label" weight="semi">
            {t('lock.toggle')}
          </AppText>
        </Row>
        <Row trailing={<Toggle aria-label={t('near.notify.enable')} value={near} onValueChange={setNear} />}>
          <AppText variant="label" weight="semi">
            {t('near.notify.enable')}
          </AppText>
        </Row>
        <Row trailing={<Toggle aria-label={t('common.guest')} value disabled onValueChange={setNear} />}>
          <AppText variant="label" weight="semi">
            {t('common.guest')}
          </AppText>
        </Row>
      </Card>
      <Segmented
        options={looks.map(value => ({ value, label: t(`theme.${value}`) }))}
        value={look}
        onChange={setLook}
      />
    </Screen>
  )
}
