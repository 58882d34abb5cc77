import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { arrivalDoors } from '@/model/doors/arrival-doors'
import type { UnlockOutcome } from '@/store/device/base/unlock-types'
import { type DeviceStore, useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Icon, type IconName } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { AppModal } from '@/ui/overlays/app-modal'
import { PressableScale } from '@/ui/pressable-scale'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'

/** Asks somebody who arrives which door to open. */
export function NearUnlockPrompt() {
  const { c, okCtl } = useTheme()
  const { t } = useT()
  const prompt = useStore(state => state.nearPrompt)
  const module = useStore(({ modules }) => modules.find(({ id }) => id === prompt?.moduleId))
  const { main, gate } = module ? arrivalDoors(module) : {}

  const isVain = prompt !== null && !main && !gate
  useEffect(() => {
    if (isVain) cancel()
  }, [isVain])
  if (!module || isVain) return null

  return (
    <AppModal
      visible
      onRequestClose={cancel}
      aria-label={t('near.prompt.title', { name: module.name })}
      style={{ gap: space.md }}
      actions={<Button title={t('common.cancel')} variant="ghost" onPress={cancel} />}
    >
      <View style={{ gap: space.xs }}>
        <AppText variant="heading" weight="bold" center>
          {t('near.prompt.title', { name: module.name })}
        </AppText>
        <AppText variant="label" color={c.textDim} center>
          {t('near.prompt.sub')}
        </AppText>
      </View>
      <MirroredRow style={styles.choices}>
        {main && (
          <Choice
            icon="lock-open"
            label={t('near.target.main')}
            color={c.accent}
            onPress={() => answer(store => store._bleUnlock(module.id))}
          />
        )}
        {gate && (
          <Choice
            icon="car"
            label={t('garage.title')}
            color={okCtl}
            onPress={() => answer(store => store.endpointAction(module.id, gate, 'open', { isNear: true }))}
          />
        )}
      </MirroredRow>
    </AppModal>
  )
}

/** Closes the prompt at once; whoever has put it there learns how the choice went. */
async function answer(open: (store: DeviceStore) => Promise<UnlockOutcome>) {
  const store = useStore.getState()
  const { nearPrompt, setNearPrompt } = store
  if (!nearPrompt) return
  setNearPrompt(null)
  let outcome: UnlockOutcome = 'rejected'
  try {
    outcome = await open(store)
  } finally {
    nearPrompt.onResult(outcome)
  }
}

const cancel = () => void answer(async () => 'cancelled')

interface ChoiceProps {
  icon: IconName
  label: string
  color: string
  onPress(): void
}

function Choice({ icon, label, color, onPress }: ChoiceProps) {
  const theme = useTheme()
  return (
    <PressableScale
      role="button"
      aria-label={label}
      onPress={onPress}
      style={[glassSurface(theme, radius.cardInner), styles.choice]}
    >
      <Icon name={icon} size={28} color={color} />
      <AppText weight="bold" color={color} center>
        {label}
      </AppText>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  choices: { gap: space.md },
  choice: {
    flex: 1,
    minHeight: 104,
    // Large letters need the whole width.
    paddingHorizontal: space.xs,
    paddingVertical: space.md,
    gap: space.sm,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
