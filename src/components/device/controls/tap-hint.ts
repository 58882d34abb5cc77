import { useEffect, useState } from 'react'
import { useT } from '@/i18n/lookup'
import type { EndpointKind } from '@/model/records/endpoint'
import { useSettings } from '@/settings/settings-store'
import { useTheme } from '@/ui/theme'
import type { TileModel } from '../tile/tile-model'

const HINT_MS = 2000

/** After a tap on something that wants to be held: on for a while after the last one. */
function useTapHint() {
  const [taps, setTaps] = useState(0)
  useEffect(() => {
    if (taps === 0) return
    const timer = setTimeout(() => setTaps(0), HINT_MS)
    return () => clearTimeout(timer)
  }, [taps])
  return { hint: taps > 0, showHint: () => setTaps(count => count + 1) }
}

/** The words to a tile's control: what runs, how to use it, or what it does. */
export function useDialCaption({ phaseLabel, toggleText, buttons }: TileModel, kind: EndpointKind) {
  const { c } = useTheme()
  const { t } = useT()
  const { hint, showHint } = useTapHint()
  const isLearned = useSettings(settings => settings.holdLearned)
  const opensOnly = kind !== 'car' && !toggleText && buttons.length === 0
  const hintText = t(opensOnly ? 'home.holdHint' : 'home.hold')
  const restText = toggleText ?? (isLearned ? '' : t('home.hold'))
  /** Only while there is something to say. */
  const news = phaseLabel ?? (hint ? hintText : undefined)
  return {
    news,
    text: news ?? restText,
    color: news ? c.accent : c.textDim,
    /** At rest the control itself says what it does. */
    spoken: { 'aria-live': 'polite', 'aria-hidden': !news } as const,
    showHint,
  }
}
