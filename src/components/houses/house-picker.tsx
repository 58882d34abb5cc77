import { useState } from 'react'
import { View } from 'react-native'
import { AddRow } from '@/components/rows/add-row'
import { useT } from '@/i18n/lookup'
import type { House } from '@/model/records/house'
import { useStore } from '@/store/device-store'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { space, useTheme } from '@/ui/theme'
import { EditHouse } from './edit-house'
import { HouseMenu } from './house-menu'
import { HouseRow } from './house-row'
import { BlockedRemoval, RemoveHouse } from './remove-house'

interface HousePickerProps {
  visible: boolean
  onClose(): void
  houses: House[]
  selectedId: number | undefined
  /** Choosing is the host's: the picker leaves the selected house of the store alone. */
  onSelect(houseId: number): void
  onAdd(): void
  /** For a host whose tiles can be arranged. */
  onArrange?(): void
  /** Whether another house also means a full load. */
  refetchOnSelect?: boolean
}

/** One of them lies over the sheet at a time. */
type Dialog =
  | { is: 'menu' | 'edit' | 'remove'; house: House }
  /** Why the house stays. */
  | { is: 'blocked'; message: string }

export function HousePicker({
  visible,
  onClose,
  houses,
  selectedId,
  onSelect,
  onAdd,
  onArrange,
  refetchOnSelect = true,
}: HousePickerProps) {
  const { c } = useTheme()
  const { t } = useT()
  const [dialog, setDialog] = useState<Dialog>()
  /** Closes only the dialog that asks for it: the answer to an earlier one may come late. */
  const closeDialog = () => setDialog(shown => (shown === dialog ? undefined : shown))

  const arrangeOf = ({ id }: House) => (id === selectedId ? onArrange : undefined)
  const isOwn = ({ my_role }: House) => my_role === 'owner'

  function choose({ id }: House) {
    onSelect(id)
    if (refetchOnSelect && id !== selectedId) void useStore.getState().fetchAll()
  }

  function askToRemove(house: House) {
    const n = useStore.getState().modules.filter(module => module.houseId === house.id).length
    if (n === 0) return setDialog({ is: 'remove', house })
    const { name } = house
    const key = n === 1 ? 'house.remove.blocked.one' : 'house.remove.blocked'
    setDialog({ is: 'blocked', message: t(key, { name, n }) })
  }

  return (
    <>
      <GlassSheet visible={visible} onClose={onClose} title={t('house.switch')} style={{ gap: space.sm }}>
        {houses.map(house => (
          <HouseRow
            key={house.id}
            house={house}
            selected={house.id === selectedId}
            onPress={() => choose(house)}
            onMenu={isOwn(house) || arrangeOf(house) ? () => setDialog({ is: 'menu', house }) : undefined}
          />
        ))}
        <View style={{ height: 1, marginVertical: space.xs, backgroundColor: c.border }} />
        <AddRow title={t('house.add')} onPress={onAdd} />
      </GlassSheet>

      {dialog?.is === 'menu' && (
        <HouseMenu
          house={dialog.house}
          onClose={closeDialog}
          onArrange={arrangeOf(dialog.house)}
          onEdit={isOwn(dialog.house) ? () => setDialog({ is: 'edit', house: dialog.house }) : undefined}
          onRemove={isOwn(dialog.house) ? () => askToRemove(dialog.house) : undefined}
        />
      )}
      {dialog?.is === 'edit' && <EditHouse house={dialog.house} onClose={closeDialog} />}
      {dialog?.is === 'remove' && (
        <RemoveHouse
          house={dialog.house}
          onClose={closeDialog}
          onRefused={message => setDialog({ is: 'blocked', message })}
        />
      )}
      {dialog?.is === 'blocked' && <BlockedRemoval message={dialog.message} onClose={closeDialog} />}
    </>
  )
}
