import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { hubKey, type Module } from '@/model/records/module'
import { useGoBack } from '@/navigation/go-back'
import { useLeave } from '@/navigation/leave'
import { facts } from '@/platform'
import { ALLOWLIST_V3_FW } from '@/protocol/firmware'
import { useStore } from '@/store/device-store'
import { DetailHeader } from '@/ui/detail-header'
import { WebNativeOnly } from '@/ui/native-only'
import { Screen } from '@/ui/screen'
import { Confirm, HubPending, Pair, Working } from './add-steps'
import { type AddPhase, type AddStep, addKeypad, proveKeypad, updateHub } from './adding'
import { FindKeypad } from './find-keypad'
import { OwnersOnly } from './pieces'
import { HubTooOld } from './sync-card'

export const AddKeypad = () => (facts.IS_WEB ? <WebNativeOnly /> : <AddKeypadScreen />)

function AddKeypadScreen() {
  const { id, pick } = useLocalSearchParams<{ id: string; pick?: string }>()
  const { t } = useT()
  const hub = useStore(state => state.modules.find(module => module.id === id))
  if (hub?.myCanManageSettings && hub.bleEnabled) return <Wizard key={id} hub={hub} pick={pick} />
  return <OwnersOnly hub={hub} title={t('keypad.add.title')} />
}

/** Finds a keypad, has its owner show that it is theirs, and lets the hub know it. */
function Wizard({ hub, pick }: { hub: Module; pick: string | undefined }) {
  const { t } = useT()
  const goBack = useGoBack()
  const leave = useLeave()
  const { run } = useBusy()
  const isTooOld = useStore(state => (state.deviceFw[hubKey(hub)] ?? ALLOWLIST_V3_FW) < ALLOWLIST_V3_FW)
  const [step, setStep] = useState<AddStep>(
    pick ? { is: 'confirm', keypadId: pick.toUpperCase() } : { is: 'scan' },
  )
  const [name, setName] = useState('')

  const work = (job: (tell: (phase: AddPhase) => void) => Promise<AddStep>) =>
    run(async () => {
      const next = await job(phase => setStep({ is: 'working', phase }))
      setStep(next)
      if (next.is !== 'added') return undefined
      useStore.getState().showToast(t('keypad.added'))
      showKeypad(next.keypad.id)
      return 'leaving'
    })

  const showKeypad = (keypad: number) =>
    leave({ pathname: '/(app)/keypad', params: { id: hub.id, keypad: String(keypad) } })

  function onBack() {
    if (step.is === 'confirm') setStep({ is: 'scan' })
    else if (step.is === 'pair') setStep({ is: 'confirm', keypadId: step.keypad.keypad_id })
    else goBack()
  }
  const isWorking = step.is === 'working' || step.is === 'added'

  return (
    <Screen>
      <DetailHeader
        title={t('keypad.add.title')}
        subtitle={moduleDisplayName(hub)}
        onBack={isWorking ? undefined : onBack}
      />
      {step.is === 'scan' &&
        (isTooOld ? (
          <HubTooOld hub={hub} text="keypad.needsFirmware" />
        ) : (
          <FindKeypad
            hub={hub}
            onPick={keypadId => {
              setName('')
              setStep({ is: 'confirm', keypadId })
            }}
          />
        ))}
      {step.is === 'confirm' && (
        <Confirm
          {...step}
          name={name}
          onName={setName}
          onAdd={() => work(tell => addKeypad(hub, step.keypadId, name, tell))}
        />
      )}
      {isWorking && <Working phase={step.is === 'working' ? step.phase : 'lock'} />}
      {step.is === 'pair' && (
        <Pair {...step} onTyped={() => work(tell => proveKeypad(hub, step.keypad, tell))} />
      )}
      {step.is === 'lock' && (
        <HubPending
          {...step}
          hub={hub}
          onRetry={() => work(tell => updateHub(hub, step.keypad, tell))}
          onLater={() => showKeypad(step.keypad.id)}
        />
      )}
    </Screen>
  )
}
