/*
 * Turns a gate's buttons into props for hold controls, so that rows and dials behave alike.
 * Labels, glyphs and colours come from the button and its endpoint, while busy and disabled are
 * the same for all of them. The hook remembers the last button that was held to the end, and uses
 * this to show a success on that button alone.
 */
import { useState } from 'react'
import { useT } from '@/i18n/lookup'
import { buttonGlyph, buttonLabel, roleOpens } from '@/model/doors/door-buttons'
import type { Endpoint } from '@/model/records/endpoint'
import type { RemoteAction } from '@/protocol/commands'
import { useTheme } from '@/ui/theme'
import type { TileModel } from '../tile/tile-model'

export interface GateButtonsProps {
  v: TileModel
  endpoint: Endpoint
  onButton?(button: RemoteAction): void
  onButtonHoldStart?(button: RemoteAction): void
  /** A tap instead of a hold. */
  onTap(): void
}

/** The buttons of a gate as controls, whatever shape these take. */
export function useGateButtons({ v, endpoint, onButton, onButtonHoldStart, onTap }: GateButtonsProps) {
  const { c } = useTheme()
  const { t } = useT()
  /** The store knows when the gate last obeyed, not which button it was. */
  const [fired, setFired] = useState<{ action: RemoteAction; at: number }>()

  return v.buttons.map(button => {
    const { action, role } = button
    const word = buttonLabel(button, endpoint, t)
    // A success counts only if it isn't older than the hold: after one completed at 1000, a
    // success at 900 is ignored and one at 1200 is shown.
    const isFired = fired?.action === action && v.successAt !== undefined && v.successAt >= fired.at
    return {
      action,
      role,
      word,
      control: {
        tint: role === 'stop' ? c.warmInk : role === 'lock' ? c.accent : v.tint,
        glyph: buttonGlyph(button, endpoint),
        actionLabel: t('buttons.a11y', { button: word, name: v.label }),
        busy: v.busy,
        disabled: !v.unlockable,
        opens: roleOpens(role),
        successAt: isFired ? v.successAt : undefined,
        onComplete() {
          // The time is taken before the command goes out, so a success that follows from it can't
          // be earlier.
          setFired({ action, at: Date.now() })
          onButton?.(action)
        },
        onHoldStart: () => onButtonHoldStart?.(action),
        onTap,
      },
    }
  })
}
