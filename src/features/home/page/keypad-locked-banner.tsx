import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { hubProblem } from '@/ble/keypads/error-key'
import { ErrorText } from '@/components/form/error-text'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { HOUR_MS } from '@/lib/time'
import { useBusy } from '@/lib/use-busy'
import { hubKey, type Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { LIVE_REGION } from '@/ui/live-region'
import { useMinuteTick } from '@/ui/now-tick'
import { radius, space, useTheme } from '@/ui/theme'

/** No keypad rests for longer. What a hub has said of it before that is out of date. */
const LOCKED_MS = 2 * HOUR_MS

/** A card for each hub whose keypad rests after several wrong codes. Its owner can wake it. */
export function KeypadLockedBanner({ modules }: { modules: Module[] }) {
  const { t } = useT()
  const now = useMinuteTick()
  const lockedAt = useStore(state => state.keypadLockedAt)
  const { busy, run } = useBusy()
  const [pressed, setPressed] = useState<{ id: string; problem?: TextKey }>()

  const release = (module: Module) =>
    run(async () => {
      const { id } = module
      setPressed({ id })
      const problem = await hubProblem(useStore.getState().wakeKeypads(module))
      setPressed({ id, problem })
    })

  return modules
    .filter(module => Math.abs(now - (lockedAt[hubKey(module)] ?? 0)) < LOCKED_MS)
    .map(module => {
      const isPressed = pressed?.id === module.id
      return (
        <Locked
          key={module.id}
          isOwner={module.myRole === 'owner'}
          problem={isPressed ? pressed.problem : undefined}
        >
          <Button
            fullWidth
            title={t('keypad.locked.unlock')}
            loading={busy && isPressed}
            disabled={busy}
            onPress={() => release(module)}
          />
        </Locked>
      )
    })
}

interface LockedProps {
  isOwner: boolean
  problem: TextKey | undefined
  /** For its owner. */
  children: ReactNode
}

function Locked({ isOwner, problem, children }: LockedProps) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <GlassCard radius={radius.card} style={styles.card}>
      <View style={[styles.head, { flexDirection: useRowDir() }]}>
        <Icon name="lock-closed-outline" size={24} color={c.warm} />
        <View {...LIVE_REGION.status} style={styles.texts}>
          <AppText variant="label" weight="bold">
            {t('keypad.locked.banner')}
          </AppText>
          <AppText variant="caption" color={c.textDim}>
            {t(isOwner ? 'keypad.locked.owner' : 'keypad.locked.member')}
          </AppText>
        </View>
      </View>
      {problem && <ErrorText text={t(problem)} />}
      {isOwner && children}
    </GlassCard>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.md, padding: space.lg },
  head: { alignItems: 'center', gap: space.md },
  texts: { flex: 1 },
})
