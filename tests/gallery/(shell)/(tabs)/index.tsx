import { type Href, useRouter } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { useRowDir, useT } from '@/i18n/i18n'
import { Chip, DetailHeader, Dial, GlassCard, GlassCircleButton, GlassScreen } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { space, useTheme } from '@/ui/theme'
import { AppText, Avatar, Button, PhoneText, Row, StatusDot } from '@/ui/ui'

const PHONE = '0912 345 6789'
const places = ['place.building', 'place.parking', 'place.shop'] as const

export default function Home() {
  const { c, okCtl } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const router = useRouter()
  const [place, setPlace] = useState<(typeof places)[number]>('place.building')
  const [sheet, setSheet] = useState(false)
  const [holds, setHolds] = useState(0)
  const [taps, setTaps] = useState(0)
  const [openedAt, setOpenedAt] = useState<number>()

  return (
    <GlassScreen tabBar contentStyle={{ gap: space.lg }}>
      <DetailHeader
        title={t('house.switch')}
        subtitle={t('house.sub')}
        onBack={() => {}}
        right={
          <GlassCircleButton badge aria-label={t('tab.activity')} onPress={() => {}}>
            <Icon name="notifications-outline" size={20} color={c.text} />
          </GlassCircleButton>
        }
        style={{ marginBottom: 0 }}
      />
      <View style={{ flexDirection, flexWrap: 'wrap', gap: space.sm }}>
        {places.map(key => (
          <Chip key={key} label={t(key)} active={key === place} onPress={() => setPlace(key)} />
        ))}
        <Chip label={t('place.window')} disabled onPress={() => {}} />
      </View>
      <GlassCard style={{ padding: space.lg, alignItems: 'center', gap: space.md }}>
        <AppText variant="heading" weight="bold">
          {t(place)}
        </AppText>
        <Dial
          size={124}
          tint={c.accent}
          label={t(place)}
          successAt={openedAt}
          onComplete={() => {
            setHolds(count => count + 1)
            setOpenedAt(Date.now())
          }}
          onTap={() => setTaps(count => count + 1)}
        />
        <AppText variant="caption" color={c.textDim} center>
          {`${t('common.done')}: ${holds} · ${t('common.tryAgain')}: ${taps}`}
        </AppText>
      </GlassCard>
      <View style={{ flexDirection, gap: space.md }}>
        <GlassCard style={{ paddingVertical: space.lg, alignItems: 'center', flex: 1 }}>
          <Dial size={76} tint={okCtl} glyph="swap-vertical" busy onComplete={() => {}} />
        </GlassCard>
        <GlassCard style={{ paddingVertical: space.lg, alignItems: 'center', flex: 1 }}>
          <Dial size={76} tint={okCtl} disabled onComplete={() => {}} />
        </GlassCard>
        <GlassCard style={{ padding: space.lg, alignItems: 'center', justifyContent: 'center', flex: 1 }}>
          <Dial size={60} tint={c.warmInk} glyph="stop" onComplete={() => {}} />
        </GlassCard>
      </View>
      <Button title={t('house.add')} onPress={() => setSheet(true)} />
      <GlassSheet
        visible={sheet}
        onClose={() => setSheet(false)}
        title={t('house.menu.title')}
        subtitle={t('house.sub')}
      >
        {[t('common.owner'), t('common.guest')].map(name => (
          <Row
            key={name}
            onPress={() => router.push('/measures' as Href)}
            leading={<Avatar name={name} />}
            trailing={<Icon name="ellipsis-horizontal" size={20} color={c.textDim} />}
          >
            <AppText weight="semi">{name}</AppText>
            <StatusDot color={c.ok} label={t('status.online')} />
          </Row>
        ))}
        <PhoneText color={c.textDim}>{PHONE}</PhoneText>
        <Button
          title={t('common.cancel')}
          variant="secondary"
          style={{ marginTop: space.md }}
          onPress={() => setSheet(false)}
        />
      </GlassSheet>
    </GlassScreen>
  )
}
