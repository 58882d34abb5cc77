/*
 * Lists a gate's buttons as rows to be held, in one stack for moving and one for locking. The
 * shared hook supplies the state and the callbacks; here they are only sorted, grouped and told
 * their place in the stack. A stack without buttons is left out, so it leaves no gap.
 */
import { View } from 'react-native'
import type { ButtonRole } from '@/model/doors/door-buttons'
import { type GateButtonsProps, useGateButtons } from './gate-buttons'
import { HoldRow } from './hold-row'

/** First what moves the gate, apart from that what locks it. */
const STACKS: ButtonRole[][] = [
  ['open', 'stop', 'close'],
  ['unlock', 'lock'],
]

/** A gate's buttons below each other. */
export function ButtonRows({ rowHeight, ...props }: GateButtonsProps & { rowHeight: number }) {
  const buttons = useGateButtons(props)
  // The order of roles comes first, and buttons with the same role follow by their action number.
  const stacks = STACKS.map(roles =>
    roles.flatMap(role => buttons.filter(button => button.role === role).sort((a, b) => a.action - b.action)),
  )
  return (
    <View style={{ width: '100%', gap: 6 }}>
      {stacks
        .filter(stack => stack.length > 0)
        .map(stack => (
          <View key={stack[0]?.role} style={{ gap: 2 }}>
            {stack.map(({ action, word, control }, at) => (
              <HoldRow
                key={action}
                {...control}
                word={word}
                height={rowHeight}
                pos={place(at, stack.length)}
              />
            ))}
          </View>
        ))}
    </View>
  )
}

/**
 * Three rows become `first`, `mid` and `last`. A lone row is tested first, as it would also pass
 * for the first.
 */
function place(at: number, count: number) {
  if (count === 1) return 'only'
  if (at === 0) return 'first'
  return at === count - 1 ? 'last' : 'mid'
}
