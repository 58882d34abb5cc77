import { useRef, useState } from 'react'
import { type ScrollViewInstance, StyleSheet } from 'react-native'
import { HubToCome } from '@/components/load/hub-to-come'
import { useAwaitsLoad } from '@/components/load/use-awaits-load'
import type { NearbyHub } from '@/components/nearby/hubs'
import { RowsCard } from '@/components/rows/section'
import { SettingsRow } from '@/components/rows/settings-row'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { useGoBack } from '@/navigation/go-back'
import { openRoute } from '@/navigation/open-route'
import { facts } from '@/platform'
import { DetailHeader } from '@/ui/detail-header'
import { WebNativeOnly } from '@/ui/native-only'
import { Screen } from '@/ui/screen'
import { TapShield } from '@/ui/settled'
import { space } from '@/ui/theme'
import { DoorsStep } from './doors-step'
import { FindStep } from './find-step'
import { HouseStep } from './house-step'
import { KindStep } from './kind-step'
import { useTargetHouse } from './target-house'

export const AddDevice = () => (facts.IS_WEB ? <WebNativeOnly /> : <AddDeviceScreen />)

const STEPS = ['kind', 'house', 'scan', 'preset'] as const

/** Finds a new hub, asks which doors it opens, and claims it for a house. */
function AddDeviceScreen() {
  const { t } = useT()
  const goBack = useGoBack()
  const [step, setStep] = useState<(typeof STEPS)[number]>('kind')
  const [hub, setHub] = useState<NearbyHub>()
  const { house, ...houses } = useTargetHouse()
  const isAwaited = useAwaitsLoad()
  const claim = useBusy()
  const page = useRef<ScrollViewInstance>(null)

  const show = (next: typeof step) => {
    setStep(next)
    // Each step begins with its question.
    page.current?.scrollTo({ y: 0, animated: false })
  }
  const back = () => {
    // Another hub could be picked, and would get the answer to this one's claim.
    if (claim.busy) return
    const before = STEPS[STEPS.indexOf(step) - 1]
    if (before) show(before)
    else goBack()
  }
  // People who are told too early that they have no house would make a second one.
  if (step === 'house' && !house && isAwaited) return <HubToCome />
  return (
    <Screen scrollRef={page} contentStyle={styles.page}>
      <DetailHeader title={t('addDevice.title')} subtitle={t('addDevice.sub')} onBack={back} />
      {step === 'kind' && <KindStep onHub={() => show('house')} />}
      {step === 'house' && <HouseStep house={house} {...houses} onNext={() => show('scan')} />}
      {step === 'scan' && (
        <FindStep
          onPick={found => {
            setHub(found)
            show('preset')
          }}
        />
      )}
      {step === 'preset' && hub && house && <DoorsStep hub={hub} house={house} claim={claim} />}
      {step !== 'preset' && (
        <RowsCard>
          <SettingsRow
            icon="help-circle-outline"
            title={t('installGuide.help')}
            sub={t('installGuide.helpHint')}
            onPress={() => openRoute('/install-guide')}
          />
        </RowsCard>
      )}
      <TapShield key={step} />
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { gap: space.lg },
})
