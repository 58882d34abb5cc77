import type { PhoneClock } from './clock.ts'
import type { Gestures } from './react-native.ts'
import { type createNews, readThrough, turnedTwice } from './reader.ts'
import { canHold, spoken, type View, type Views } from './views.ts'
import type { createWorklets } from './worklets.ts'

/** States of react-native-gesture-handler. */
const [UNDETERMINED, FAILED, BEGAN, ACTIVE, END] = [0, 1, 2, 4, 5]

/** The run of the app that is on the screen. */
interface ShownRun {
  views: Views
  news: ReturnType<typeof createNews>
  gestures: Gestures
  worklets: ReturnType<typeof createWorklets>
  isTyping(): boolean
}

/** What a person sees and hears of the app, and what their fingers do on the screen. */
export function createTouchScreen(run: () => ShownRun, clock: PhoneClock) {
  const views = () => run().views
  const stops = () => readThrough(views().roots())
  const gesturesOn = (tag: number, kind: 'LongPress' | 'Tap') =>
    [...run().gestures].filter(
      ([, { type, view, enabled }]) => enabled && view === tag && type === `${kind}GestureHandler`,
    )
  const touched = (view: View, event: 'Start' | 'End' | 'Cancel') => {
    const touch = { identifier: 0, timestamp: clock.now(), target: view.tag, pageX: 80, pageY: 110 }
    const touches = event === 'Start' ? [touch] : []
    views().tell(view, `topTouch${event}`, { ...touch, touches, changedTouches: [touch] })
  }
  /** What a finger holds, a screen reader activates. */
  const isHold = ({ props }: View) => props?.accessibilityActions?.[0]?.name === 'activate'

  let typed = 0
  const screen = {
    /** All that is written on the screen, without icons. */
    texts: (): string[] =>
      views()
        .ofType('RCTRawText')
        .flatMap(({ props }) => (/[\p{L}\p{N}]/u.test(props.text) ? props.text : [])),
    buttons: () =>
      views()
        .reachable()
        .filter(({ props }) => props?.onClick && !props.accessibilityState?.disabled),
    fields: () =>
      views()
        .reachable()
        .filter(({ type }) => type === 'AndroidTextInput'),

    /** What a person who can't see the screen hears, one text for each stop. */
    heard: () => stops().map(([words]) => words),
    /** Taps twice on the first control that the screen reader names so, or begins to. */
    tap(words: string) {
      const stop = stops().find(
        ([said, view]) => (view.props?.onClick || isHold(view)) && said.startsWith(words),
      )
      if (!stop) throw new Error(`Nobody hears ${words}, only: ${screen.heard().join(' | ')}`)
      const [, view] = stop
      if (isHold(view)) views().tell(view, 'topAccessibilityAction', { actionName: 'activate' })
      else screen.click(view)
    },
    /** What that person has been told without looking for it, since the last time. */
    news: () => run().news.take(),
    turnedTwice: () =>
      views()
        .roots()
        .flatMap(root => [...turnedTwice(root)]),

    click: (view: View) => views().tell(view, 'topClick', { target: view.tag }),
    /** A short touch with a finger. */
    touch(view: View) {
      touched(view, 'Start')
      touched(view, 'End')
    },
    press(name: RegExp) {
      const view = screen.buttons().findLast(view => name.test(spoken(view)))
      if (!view) throw new Error(`There is no ${name} to press, only: ${screen.texts().join(' | ')}`)
      screen.touch(view)
    },
    isKeyboardOpen: () => run().isTyping(),
    type(text: string, field: View | undefined = screen.fields()[0]) {
      if (!field) throw new Error(`There is no field to type ${text} into: ${screen.texts().join(' | ')}`)
      views().focus(field)
      views().tell(field, 'topChange', { text, target: field.tag, eventCount: ++typed })
    },
    /** The buttons that want to be held. */
    holds: () =>
      views()
        .all()
        .filter(({ tag }) => gesturesOn(tag, 'LongPress').length > 0),
    async hold(name: RegExp, ms = 700) {
      const button = screen.holds().find(view => name.test(spoken(view)))
      if (!button) throw new Error(`There is no ${name} to hold, only: ${screen.texts().join(' | ')}`)
      if (!canHold(views().roots(), button.tag)) throw new Error(`Something lies over ${name}`)
      const change = (oldState: number, state: number, kind: 'LongPress' | 'Tap' = 'LongPress') => {
        for (const [handlerTag] of gesturesOn(button.tag, kind))
          run().worklets.dispatch('onGestureHandlerStateChange', button.tag, {
            handlerTag,
            oldState,
            state,
            target: button.tag,
            numberOfPointers: 1,
            pointerType: 0,
            x: 50,
            y: 20,
            absoluteX: 80,
            absoluteY: 300,
            duration: 0,
          })
      }
      touched(button, 'Start')
      change(UNDETERMINED, BEGAN)
      change(UNDETERMINED, BEGAN, 'Tap')
      await clock.pass(Math.min(ms, 480))
      if (ms < 480) {
        touched(button, 'End')
        change(BEGAN, FAILED)
        change(BEGAN, ACTIVE, 'Tap')
        return change(ACTIVE, END, 'Tap')
      }
      change(BEGAN, FAILED, 'Tap')
      await clock.pass(20)
      change(BEGAN, ACTIVE)
      // Nobody else is told of this finger any more.
      touched(button, 'Cancel')
      await clock.pass(ms - 500)
      change(ACTIVE, END)
    },
  }
  return screen
}
