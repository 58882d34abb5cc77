import { nfcCancel, nfcReadTag } from '@/core/keys/native-unlock'
import { appState, type Unsubscribe } from '@/platform'
import { isRandomUid } from '@/services/handover/nfc-tag-store'

export type ReadProblem = 'off' | 'random' | 'failed'

interface TagListener {
  onTag(uid: string): void
  onProblem(problem: ReadProblem): void
}

/**
 * Reads one tag. The phone listens only while the app is on its screen, and so does this: a tag that is held to a
 * locked phone must not be bound. It listens again when the app is back.
 */
export function awaitTag({ onTag, onProblem }: TagListener): Unsubscribe {
  /** Changes with each begin and end: what an earlier reading brings late counts no more. */
  let turn = 0

  async function read() {
    const own = ++turn
    const uid = await nfcReadTag().catch((failure: Error) => failure)
    if (own !== turn) return
    if (typeof uid === 'string') return isRandomUid(uid) ? onProblem('random') : onTag(uid)
    const { message } = uid
    if (message !== 'cancelled') onProblem(message === 'off' || message === 'random' ? message : 'failed')
  }
  function pause() {
    turn++
    nfcCancel()
  }

  if (appState.current() === 'active') void read()
  const unsubscribe = appState.subscribe(state => {
    if (state === 'active') void read()
    else pause()
  })
  return () => {
    unsubscribe()
    pause()
  }
}
