import {
  type Href,
  useLocalSearchParams,
  useNavigation,
  usePreventRemove,
  useRoute,
  useRouter,
} from 'expo-router'
import { useState } from 'react'
import { useT } from '@/i18n/lookup'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'

interface UnsavedGuardProps {
  /** There is something to lose. */
  active: boolean
  onDiscard(): void
}

/** Asks before the page is left, by whatever way. Signing out and the end of the hub need no answer. */
export function UnsavedGuard({ active, onDiscard }: UnsavedGuardProps) {
  const { t } = useT()
  const router = useRouter()
  const { name } = useRoute()
  const navigation = useNavigation()
  const params = useLocalSearchParams()
  const [held, setHeld] = useState<{ leave(): void }>()
  usePreventRemove(active, ({ repeat }) => {
    // A page above, such as one that has opened a door, wants to lead home: nobody would see the question below it.
    if (!navigation.isFocused()) router.dismissTo({ pathname: `/(app)/${name}`, params } as Href)
    setHeld({ leave: repeat })
  })
  return (
    <ConfirmModal
      visible={held !== undefined}
      onClose={() => setHeld(undefined)}
      title={t('settings.unsaved')}
      message={t('settings.unsavedBody')}
      cancelLabel={t('settings.keepEditing')}
      confirmLabel={t('settings.discard')}
      destructive
      onConfirm={() => {
        setHeld(undefined)
        onDiscard()
        held?.leave()
      }}
    />
  )
}
