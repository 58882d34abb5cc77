import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { Ruled } from '@/components/rows/section'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { doorChannel } from '@/model/doors/door-channel'
import type { Endpoint } from '@/model/records/endpoint'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'
import { DoorIconWell } from '../doors/door-icon-well'
import { doorLine } from '../doors/door-line'

interface DoorRowProps {
  door: Endpoint
  /** The door is being opened. */
  isTested: boolean
  onEdit(): void
  onTest(): void
  /** Given while the gate's receiver has not learned the hub's button. */
  onPair?(): void
}

/** One door in the settings of its hub: to be renamed and tried. */
export function DoorRow({ door, isTested, onEdit, onTest, onPair }: DoorRowProps) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const named = (action: string) => `${action}: ${door.label}`
  return (
    <Ruled style={styles.row}>
      <MirroredRow style={styles.line}>
        <PressableScale
          role="button"
          aria-label={named(t('setup.doorSheet'))}
          onPress={onEdit}
          style={[styles.door, { flexDirection }]}
        >
          <DoorIconWell door={door} size={36} />
          <View style={styles.texts}>
            <View style={[styles.name, { flexDirection }]}>
              <AppText variant="label" weight="bold" numberOfLines={3} style={styles.label}>
                {door.label}
              </AppText>
              <Icon name="create-outline" size={15} color={c.textDim} />
            </View>
            <AppText variant="caption" color={onPair ? c.warmInk : c.textDim}>
              {onPair ? t('ready.unpaired') : doorLine(t, door)}
            </AppText>
          </View>
        </PressableScale>
        {doorChannel(door) !== 'other' && (
          <Chip
            label={t('ready.test')}
            accessibilityLabel={named(t('ready.test'))}
            icon={
              isTested ? (
                <ActivityIndicator size="small" color={c.textDim} />
              ) : (
                <Icon name="key-outline" size={15} color={c.textDim} />
              )
            }
            disabled={isTested}
            onPress={onTest}
          />
        )}
      </MirroredRow>
      {onPair && (
        <Button
          title={t('ready.pair')}
          aria-label={named(t('ready.pair'))}
          variant="secondary"
          fullWidth
          icon={<Icon name="radio-outline" size={18} color={c.text} />}
          onPress={onPair}
        />
      )}
    </Ruled>
  )
}

const styles = StyleSheet.create({
  row: { paddingVertical: space.md, gap: space.md },
  // In large letters the test stands below the name.
  line: { flexWrap: 'wrap', alignItems: 'center', gap: space.md },
  door: { flexGrow: 1, flexShrink: 1, flexBasis: 150, alignItems: 'center', gap: space.md },
  texts: { flex: 1, minWidth: 0 },
  name: { alignItems: 'center', gap: space.xs },
  label: { flexShrink: 1 },
})
