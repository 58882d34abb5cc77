import { View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { currentPosition } from '@/model/door-state/door-observation'
import { REACH_TICK_MS } from '@/model/doors/reachability'
import type { Module } from '@/model/records/module'
import { type DeviceState, useStore } from '@/store/device-store'
import { doorNow } from '@/store/door-now'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { useNowTick } from '@/ui/now-tick'
import { useTheme } from '@/ui/theme'

function positions(modules: Module[], state: DeviceState) {
  const now = Date.now()
  const doors = modules.flatMap(module => {
    const door = doorNow(module, now, state)
    return module.endpoints.map(endpoint => ({ endpoint, position: currentPosition(endpoint, door, now) }))
  })
  const open = doors.filter(({ position }) => position === 'open')
  return {
    count: doors.length,
    closed: doors.filter(({ position }) => position === 'closed').length,
    /** The name of the only one, else how many. */
    open: open.length === 1 ? open[0]!.endpoint.label : open.length,
  }
}

/** Whether something in the house stands open. */
export function StatusLine({ modules }: { modules: Module[] }) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  // Time alone makes a state old; of everything else the store tells.
  useNowTick(REACH_TICK_MS)
  const { count, closed, open } = useStore(useShallow(state => positions(modules, state)))
  if (count === 0) return null

  const [text, color] =
    closed === count
      ? [`${t('home.allClosed')} · ${t('home.contactObserved')}`, c.ok]
      : open === 0
        ? [count === 1 ? t('home.deviceCount.one') : t('home.deviceCount', { n: count }), c.textDim]
        : [
            typeof open === 'string'
              ? t('home.somethingOpen', { name: open })
              : t('home.somethingOpen.many', { n: open }),
            c.warmInk,
          ]
  return (
    <View style={{ flexDirection, alignItems: 'center', justifyContent: 'center', gap: 6 }}>
      <Icon name="shield-checkmark-outline" size={15} color={color} />
      <AppText variant="caption" weight="semi" color={color} role="status" style={{ flexShrink: 1 }}>
        {text}
      </AppText>
    </View>
  )
}
