import { useRouter } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { CancelOr } from '@/components/form/cancel-or'
import { useT } from '@/i18n/lookup'
import { usePeopleLists } from '@/store/people-notes/people-lists'
import { AuthField } from '@/ui/auth-field'
import { Chip } from '@/ui/chip'
import { ChipStrip } from '@/ui/chip-strip'
import { Icon } from '@/ui/icon'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'
import { SmallLink } from '../small-link'

interface ListChipsProps {
  /** The id of a list; none for everybody. */
  selected: string | undefined
  onSelect(listId: string | undefined): void
}

export function ListChips({ selected, onSelect }: ListChipsProps) {
  const { c } = useTheme()
  const { t, isRTL } = useT()
  const router = useRouter()
  const lists = usePeopleLists(state => state.lists)
  const [naming, setNaming] = useState(false)
  const [name, setName] = useState('')

  function create() {
    if (!name.trim()) return
    onSelect(usePeopleLists.getState().createList(name))
    setName('')
    setNaming(false)
  }
  function cancel() {
    setName('')
    setNaming(false)
  }
  return (
    <View style={{ gap: space.sm }}>
      <ChipStrip>
        <Chip label={t('lists.all')} flip={isRTL} active={!selected} onPress={() => onSelect(undefined)} />
        {lists.map(({ id, name }) => (
          <Chip key={id} label={name} flip={isRTL} active={id === selected} onPress={() => onSelect(id)} />
        ))}
        <Chip
          label={t('lists.new')}
          flip={isRTL}
          icon={<Icon name="add" size={15} color={c.accent} />}
          onPress={() => setNaming(true)}
        />
      </ChipStrip>
      {selected && (
        <SmallLink
          title={t('lists.edit')}
          icon="create-outline"
          onPress={() => router.push({ pathname: '/(app)/list/[id]', params: { id: selected } })}
        />
      )}
      <AppModal
        visible={naming}
        onRequestClose={() => setNaming(false)}
        title={t('lists.new')}
        style={{ gap: space.md }}
        actions={
          <CancelOr title={t('lists.create')} disabled={!name.trim()} onPress={create} onCancel={cancel} />
        }
      >
        <AuthField
          value={name}
          onChangeText={setName}
          placeholder={t('lists.name.placeholder')}
          aria-label={t('lists.nameLabel')}
          autoFocus
          maxLength={60}
          returnKeyType="done"
          onSubmitEditing={create}
        />
      </AppModal>
    </View>
  )
}
