import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import type { House } from '@/model/records/house'
import { useStore } from '@/store/device-store'
import { Button } from '@/ui/button'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { space } from '@/ui/theme'

/** For a member who wants to go. */
export function LeaveHouse({ house, onLeft }: { house: House; onLeft(): void }) {
  const { t } = useT()
  const leaveHouse = useStore(state => state.leaveHouse)
  const [asking, setAsking] = useState(false)
  const { busy, run } = useBusy()
  return (
    <>
      <Button
        title={t('people.leaveHouse')}
        variant="danger"
        loading={busy}
        onPress={() => setAsking(true)}
        style={styles.leave}
      />
      <ConfirmModal
        visible={asking}
        destructive
        onClose={() => setAsking(false)}
        title={house.name}
        message={t('people.leaveHouse.confirm', { name: house.name })}
        confirmLabel={t('people.leaveHouse')}
        onConfirm={() => {
          setAsking(false)
          void run(async () => {
            if (await leaveHouse(house.id)) onLeft()
          })
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({ leave: { marginTop: space.lg } })
