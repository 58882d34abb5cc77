import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { BrandMark } from '@/components/brand-mark'
import { HousePicture } from '@/components/house-picture'
import { HubPicture } from '@/components/hub-picture'
import { PageWords } from '@/components/pager'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { MciIcon, type MciIconName } from '@/ui/icon-subset'
import { MirroredRow } from '@/ui/mirrored-row'
import { scale, useIsCramped } from '@/ui/screen-scale'
import { space, useTheme } from '@/ui/theme'
import { PhonePicture } from './phone-picture'
import { StepPictures } from './step-pictures'

const SIDE = space.xl

export function ControlPage() {
  const { t } = useT()
  return (
    <Page centred>
      <View>
        <Logo />
        <AppText variant="heading" weight="bold" center>
          {t('brand')}
        </AppText>
      </View>
      <View style={styles.fullWidth}>
        <HousePicture />
      </View>
      <Words title="onb.control.title" body="onb.control.body" />
    </Page>
  )
}

export function HubPage() {
  return (
    <Page>
      <View style={styles.fullWidth}>
        <HubPicture />
      </View>
      <Words title="onb.module.title" body="onb.module.body" />
      <StepPictures />
    </Page>
  )
}

export function AccessPage() {
  return (
    <Page>
      <PhonePicture />
      <Words title="onb.s1.title" body="onb.s1.body" />
      <MirroredRow style={styles.features}>
        <Feature name="press" icon="gesture-tap" />
        <Feature name="status" icon="wifi" />
        <Feature name="activity" icon="clock-outline" />
      </MirroredRow>
    </Page>
  )
}

/** Scrolls where a small phone can't hold all of it. */
function Page({ centred = false, children }: { centred?: boolean; children: ReactNode }) {
  const isCramped = useIsCramped()
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[
        styles.page,
        centred ? styles.centred : styles.spread,
        isCramped && styles.cramped,
      ]}
    >
      {!centred && !isCramped && <Logo />}
      {children}
    </ScrollView>
  )
}

function Logo() {
  const { c } = useTheme()
  return (
    <View style={styles.logo}>
      <BrandMark size={scale(52)} color={c.accent} />
    </View>
  )
}

function Words({ title, body }: { title: TextKey; body: TextKey }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <PageWords style={{ gap: space.xs }}>
      <AppText variant="heading" weight="bold" center>
        {t(title)}
      </AppText>
      <AppText variant="label" color={c.textDim} center style={{ lineHeight: 19 }}>
        {t(body)}
      </AppText>
    </PageWords>
  )
}

function Feature({ name, icon }: { name: 'press' | 'status' | 'activity'; icon: MciIconName }) {
  const { c, g } = useTheme()
  const { t } = useT()
  return (
    <View style={styles.feature}>
      <View style={[styles.well, { backgroundColor: g.btn, borderColor: g.border }]}>
        <MciIcon name={icon} size={17} color={c.accent} aria-hidden />
      </View>
      <AppText weight="bold" center style={{ fontSize: 11, lineHeight: 14 }}>
        {t(`onb.feature.${name}`)}
      </AppText>
      <AppText color={c.textDim} center style={{ fontSize: 9.5, lineHeight: 12 }}>
        {t(`onb.feature.${name}.desc`)}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    // Wider pictures would push the words off a tablet's screen.
    width: '100%',
    maxWidth: 480,
    alignSelf: 'center',
    paddingHorizontal: SIDE,
    paddingVertical: space.lg,
  },
  centred: { justifyContent: 'center', gap: 24 },
  spread: { justifyContent: 'space-between', gap: 16 },
  cramped: { gap: space.sm, paddingVertical: space.sm },
  fullWidth: { marginHorizontal: -SIDE },
  logo: { alignItems: 'center' },
  features: { gap: space.sm },
  feature: { flex: 1, alignItems: 'center', gap: 3 },
  well: {
    width: 34,
    height: 34,
    borderRadius: 17,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
