import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { buttonGlyph, buttonLabel, roleOpens, tileButtons } from '@/model/doors/door-buttons'
import { canUnlockEndpoint } from '@/model/doors/reachability'
import type { TileRow } from '@/model/doors/tile-order'
import { useStore } from '@/store/device-store'
import { Button } from '@/ui/button'
import { Icon, type IconName } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { isMeant } from '../hold/home-signals'

/** The commands of a car, or of a gate with several buttons. Any other door is opened by holding its tile. */
export function DoorActions({ module, endpoint, onClose }: TileRow & { onClose(): void }) {
  const { t } = useT()
  const isBusy = useStore(({ bleStatus }) => bleStatus[endpoint.id] !== undefined)
  const endpointAction = useStore(store => store.endpointAction)
  const pressDoorButton = useStore(store => store.pressDoorButton)
  if (!canUnlockEndpoint(module, endpoint)) return null

  const actions =
    endpoint.kind === 'car'
      ? [
          {
            title: t('car.lock'),
            icon: 'lock-closed-outline' as const,
            opens: false,
            run: () => endpointAction(module.id, endpoint, 'close'),
          },
          {
            title: t('car.unlock'),
            icon: 'lock-open-outline' as const,
            opens: true,
            run: () => endpointAction(module.id, endpoint, 'open'),
          },
        ]
      : tileButtons(endpoint).map(button => ({
          title: buttonLabel(button, endpoint, t),
          icon: buttonGlyph(button, endpoint),
          opens: roleOpens(button.role),
          run: async () =>
            button.role === 'stop' || (await isMeant(module, endpoint.id))
              ? pressDoorButton(module.id, endpoint, button.action)
              : onClose(),
        }))
  if (actions.length === 0) return null
  return (
    <MirroredRow style={styles.actions}>
      {actions.map(({ title, icon, opens, run }, at) => (
        <Button
          // biome-ignore lint/suspicious/noArrayIndexKey: two buttons of a gate may have the same name
          key={at}
          title={title}
          variant={opens ? 'primary' : 'secondary'}
          icon={<ActionIcon name={icon} onAccent={opens} />}
          disabled={isBusy}
          onPress={() => void run()}
          style={styles.action}
        />
      ))}
    </MirroredRow>
  )
}

function ActionIcon({ name, onAccent }: { name: IconName; onAccent: boolean }) {
  const { c } = useTheme()
  return <Icon name={name} size={18} color={onAccent ? c.onAccent : c.text} />
}

const styles = StyleSheet.create({
  actions: { flexWrap: 'wrap', gap: space.md },
  // Two to a line.
  action: { flexGrow: 1, flexBasis: '40%', minHeight: 48, paddingHorizontal: space.md },
})
