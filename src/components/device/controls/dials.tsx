/*
 * Lays out round hold controls for gates and for cars. A gate's buttons come from the shared hook
 * and are cut into lines, while a car gets a fixed pair built from its tile. Both end in the same
 * captioned dial, which passes everything but the caption on to the dial itself. The rows are
 * mirrored ones, so the reading direction is left to them.
 */
import type { ComponentProps } from 'react'
import { View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Dial } from '@/ui/hold/dial'
import { MirroredRow } from '@/ui/mirrored-row'
import { useTheme } from '@/ui/theme'
import type { TileModel } from '../tile/tile-model'
import { type GateButtonsProps, useGateButtons } from './gate-buttons'

interface DialsProps {
  size: number
  gap?: number
  /** The words under the dials. */
  captions?: boolean
}

interface ButtonDialsProps extends GateButtonsProps, DialsProps {
  /** In one line; all unless told. */
  columns?: number
}

/** A gate's buttons beside each other. */
export function ButtonDials({ size, gap = 12, columns, captions = true, ...props }: ButtonDialsProps) {
  const buttons = useGateButtons(props)
  const inLine = columns ?? buttons.length
  // Starts a new line at each multiple of `inLine`: five buttons in three columns give starts at 0
  // and 3, so lines of three and two. Without buttons there are no lines.
  const lines = buttons.flatMap((_, at) => (at % inLine === 0 ? [buttons.slice(at, at + inLine)] : []))
  return (
    <View style={{ alignItems: 'center', gap: Math.round(0.75 * gap) }}>
      {lines.map(line => (
        <MirroredRow key={line[0]?.action} style={{ alignItems: 'flex-start', gap }}>
          {line.map(({ action, word, control }) => (
            <CaptionedDial key={action} {...control} size={size} caption={captions ? word : undefined} />
          ))}
        </MirroredRow>
      ))}
    </View>
  )
}

interface CarDialsProps extends DialsProps {
  v: TileModel
  onOpen(): void
  onHoldStart?(): void
  onLock?(): void
  onLockHoldStart?(): void
  /** A tap instead of a hold. */
  onTap(): void
}

/** A car is locked and unlocked by two controls: nobody can see from afar which it needs. */
export function CarDials({
  v,
  size,
  gap = 12,
  captions = false,
  onOpen,
  onHoldStart,
  onLock,
  onLockHoldStart,
  onTap,
}: CarDialsProps) {
  const { c } = useTheme()
  const { t } = useT()
  // What both dials share. They are busy and disabled together, because the tile has one state for
  // the whole car, and only the word tells their labels apart.
  const dial = (word: string) => ({
    size,
    busy: v.busy,
    disabled: !v.unlockable,
    actionLabel: `${word} · ${v.label}`,
    caption: captions ? word : undefined,
    onTap,
  })
  // The tile keeps a single time of success. `successLock` decides which dial gets it, so the two
  // never confirm at once. The callbacks for locking are optional, and without one a completed
  // hold on that dial does nothing further.
  return (
    <MirroredRow style={{ alignItems: 'flex-start', gap, maxWidth: '100%' }}>
      <CaptionedDial
        {...dial(t('car.lock'))}
        opens={false}
        glyph="lock-closed"
        tint={c.accent}
        successAt={v.successLock ? v.successAt : undefined}
        onComplete={() => onLock?.()}
        onHoldStart={onLockHoldStart}
      />
      <CaptionedDial
        {...dial(t('car.unlock'))}
        glyph="lock-open"
        tint={v.tint}
        successAt={v.successLock ? undefined : v.successAt}
        onComplete={onOpen}
        onHoldStart={onHoldStart}
      />
    </MirroredRow>
  )
}

interface CaptionedDialProps extends ComponentProps<typeof Dial> {
  size: number
  caption?: string
}

function CaptionedDial({ caption, ...dial }: CaptionedDialProps) {
  const { c } = useTheme()
  // Without a caption the dial stands alone, with no wrapper to widen it.
  if (caption === undefined) return <Dial {...dial} />
  // The wrapper is 16 wider than the dial to give the word room, and may shrink in a narrow row.
  // The caption is hidden from screen readers because the dial's own label already contains the
  // word.
  return (
    <View style={{ alignItems: 'center', gap: 4, width: dial.size + 16, flexShrink: 1 }}>
      <Dial {...dial} />
      <AppText
        variant="caption"
        weight="semi"
        color={c.textDim}
        aria-hidden
        center
        numberOfLines={2}
        maxFontSizeMultiplier={1.5}
        style={{ fontSize: 11, lineHeight: 15 }}
      >
        {caption}
      </AppText>
    </View>
  )
}
