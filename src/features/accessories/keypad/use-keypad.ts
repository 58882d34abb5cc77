import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { keypadNotes } from '@/ble/keypads/keypad-notes'
import { type KeypadCode, type KeypadRecord, keypadsAPI } from '@/core/api/keypads'
import { httpStatusOf } from '@/lib/http-failure'
import { newestOf } from '@/lib/newest'
import { useOnArrival } from '@/navigation/arrival'
import { lookAfter } from './changes'

export interface KnownKeypad {
  keypad: KeypadRecord
  codes: KeypadCode[]
  /** Undefined until this phone has asked the keypad. */
  clockOk: boolean | undefined
  /** Something was changed since, or may have been. */
  isOutdated?: boolean
}

async function load(deviceId: number, id: number): Promise<KnownKeypad | 'gone' | 'failed'> {
  try {
    const [keypad, codes] = await Promise.all([
      keypadsAPI.get(deviceId, id),
      keypadsAPI.listCodes(deviceId, id),
    ])
    const { clockOk } = await keypadNotes(keypad.keypad_id)
    return { keypad, codes, clockOk }
  } catch (failure) {
    return httpStatusOf(failure) === 404 ? 'gone' : 'failed'
  }
}

/** A keypad with its codes, as the server has them whenever the page is in front. */
export function useKeypad(deviceId: number, id: number) {
  const [known, setKnown] = useState<KnownKeypad>()
  const [problem, setProblem] = useState<'gone' | 'failed'>()
  const [begin] = useState(newestOf)
  const check = useRef<Promise<void>>(undefined)

  async function reload() {
    const isNewest = begin()
    setProblem(undefined)
    const answer = await load(deviceId, id)
    // An answer that was overtaken would bring a removed code back.
    if (!isNewest()) return
    if (typeof answer === 'object') setKnown(answer)
    else setProblem(answer)
  }

  /** Until an answer comes, nobody is told what was true before. */
  function reloadAfterChange() {
    setKnown(before => before && { ...before, isOutdated: true })
    return reload()
  }

  useOnArrival(() => void reload())

  const keypadId = known?.keypad.keypad_id
  const startCheck = useEffectEvent(() => {
    if (!known || check.current) return
    check.current = lookAfter(known.keypad).then(reload, () => {})
  })
  useEffect(() => {
    if (keypadId) startCheck()
  }, [keypadId])

  return {
    known,
    problem,
    reload,
    reloadAfterChange,
    /** Resolves once the page no longer talks to the keypad by itself. */
    checked: async () => check.current,
  }
}
