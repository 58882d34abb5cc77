import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoadTold } from '@/components/load/use-load-told'
import { useT } from '@/i18n/lookup'
import { doorOf, type NfcTag, useNfcTags } from '@/services/handover/nfc-tag-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'
import { DoorIcon } from './door-icon'

interface TagListProps {
  tags: NfcTag[]
  canAdd: boolean
  onAdd(): void
}

export function TagList({ tags, canAdd, onAdd }: TagListProps) {
  const { c } = useTheme()
  const { t } = useT()
  const [leaving, setLeaving] = useState<NfcTag>()

  function remove() {
    if (leaving) useNfcTags.getState().remove(leaving.uid)
    setLeaving(undefined)
  }
  return (
    <>
      <AppText color={c.textDim}>{t('nfc.intro')}</AppText>
      {tags.length === 0 ? (
        <Card style={styles.empty}>
          <Icon name="pricetag-outline" size={28} color={c.textDim} />
          <AppText color={c.textDim} center>
            {t('nfc.empty')}
          </AppText>
        </Card>
      ) : (
        <View style={styles.tags}>
          {tags.map(tag => (
            <TagCard key={tag.uid} tag={tag} onRemove={() => setLeaving(tag)} />
          ))}
        </View>
      )}
      <Button title={t('nfc.add')} fullWidth disabled={!canAdd} onPress={onAdd} />
      <View style={styles.hints}>
        <AppText variant="caption" color={c.textDim}>
          {t('nfc.watchHint')}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {t('nfc.phoneOnly')}
        </AppText>
      </View>
      <ConfirmModal
        visible={leaving !== undefined}
        destructive
        title={t('nfc.removeTitle')}
        message={t('nfc.removeBody')}
        confirmLabel={t('nfc.remove')}
        onClose={() => setLeaving(undefined)}
        onConfirm={remove}
      />
    </>
  )
}

function TagCard({ tag, onRemove }: { tag: NfcTag; onRemove(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const modules = useStore(state => state.modules)
  const isTold = useLoadTold()
  const door = doorOf(tag, modules)
  return (
    <MirroredRow as={Card} style={styles.tag}>
      <DoorIcon kind={door?.endpoint.kind} color={door ? c.accent : c.textFaint} />
      <View style={styles.fill}>
        <AppText weight="semi" numberOfLines={1}>
          {tag.name}
        </AppText>
        {door ? (
          <AppText variant="caption" color={c.textDim}>
            {t('nfc.opens', { door: door.name })}
          </AppText>
        ) : (
          // Before that a missing hub says nothing: people would remove good tags.
          isTold && (
            <AppText variant="caption" color={c.danger}>
              {t('nfc.doorGone')}
            </AppText>
          )
        )}
      </View>
      <PressableScale
        role="button"
        aria-label={`${t('nfc.remove')}: ${tag.name}`}
        hitSlop={12}
        onPress={onRemove}
      >
        <Icon name="trash-outline" size={22} color={c.danger} />
      </PressableScale>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  empty: { alignItems: 'center', gap: space.sm, padding: space.xl },
  tags: { gap: space.md },
  tag: { alignItems: 'center', gap: space.md },
  fill: { flex: 1, gap: 2 },
  hints: { gap: space.sm },
})
