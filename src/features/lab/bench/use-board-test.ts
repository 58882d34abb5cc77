import { useIsFocused } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { holdLink } from '@/ble/warm/hold-link'
import { apiErrorMessage } from '@/i18n/error-texts'
import { useT } from '@/i18n/lookup'
import { appState } from '@/platform'
import { actuatorGuardMs } from '@/protocol/actuator-guard'
import type { VerdictCode } from '@/protocol/verdicts'
import { type Answer, type Board, commandBoard, NOT_SENT, releaseBoard } from './board'

const KEEP_WARM_MS = 8000
/** After so long without a return to the app the link may end. */
const TEST_MS = 3_600_000

export interface BoardResult {
  label: string
  code: number
  ms: number
}

interface BoardCommand {
  label: string
  cmd: Uint8Array
  /** How long the board is busy once it has the command, if that is longer than usual. */
  busyMs?: number
  softCodes?: VerdictCode[]
}

/** Sends a board one command at a time, for as long as somebody stands before it. */
export function useBoardTest(board: Board, problem?: string) {
  const { t } = useT()
  const isFocused = useIsFocused()
  const isRunning = useRef(false)
  const call = useRef<AbortController>(undefined)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState(problem)
  const [result, setResult] = useState<BoardResult>()

  useEffect(() => {
    if (!isFocused) return
    const { letGo } = holdLink(board.id, KEEP_WARM_MS, TEST_MS)
    // What has not gone out by then would move a relay up to a minute later.
    const withdraw = () => call.current?.abort()
    const stop = appState.subscribe(state => state !== 'active' && withdraw())
    return () => {
      stop()
      withdraw()
      letGo()
    }
  }, [board.id, isFocused])

  function begin() {
    isRunning.current = true
    setBusy(true)
    setError(undefined)
  }
  function end() {
    isRunning.current = false
    setBusy(false)
  }

  async function send({ label, cmd, busyMs = 0, softCodes = [] }: BoardCommand): Promise<Answer> {
    if (isRunning.current) return NOT_SENT
    begin()
    const own = new AbortController()
    call.current = own
    const { answer, ms, failure } = await commandBoard(board, cmd, softCodes, own.signal)
    if (failure !== undefined) setError(failure)
    else if (answer !== undefined) setResult({ label, code: answer, ms })
    // A command that comes earlier is refused, and a sound board would look broken.
    setTimeout(end, Math.max(busyMs, actuatorGuardMs(cmd)))
    return answer
  }

  /** Answers whether the board is without the tester's key. */
  async function release(): Promise<boolean> {
    if (isRunning.current) return false
    begin()
    try {
      const isReleased = await releaseBoard(board)
      if (!isReleased) setError(t('bench.releaseFailed'))
      return isReleased
    } catch (failure) {
      setError(apiErrorMessage(failure))
      return false
    } finally {
      end()
    }
  }

  return { busy, error, result, send, release }
}

export type BoardTest = ReturnType<typeof useBoardTest>
