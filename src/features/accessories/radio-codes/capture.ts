import { createStore } from 'zustand'
import { type CaptureSession, openCaptureTool } from '@/ble/capture/capture-tool'
import { dropWarm } from '@/ble/warm/warm-up'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { CaptureEvent, RadioBand } from '@/protocol/capture-protocol'

/** What a capture tells the card that began it. */
export interface CaptureListener {
  read(code: string, periodUs: number): void
  say(message: TextKey): void
}

interface Attempt {
  readonly end: AbortController
  /** Nothing when it found no tool. */
  readonly session: Promise<CaptureSession | undefined>
}

/** Reads the codes of a gate's remote with the capture tool, for the card that is open. */
export class CodeCapture {
  readonly state = createStore<{ phase: 'idle' | 'scanning' | 'listening'; band: RadioBand }>(() => ({
    phase: 'idle',
    band: 433,
  }))
  #attempt?: Attempt
  /** The last attempt that was ended: its tool may still have a link. */
  #ended?: Promise<void>

  async start(listener: CaptureListener): Promise<void> {
    if (this.#attempt) return
    const isCurrent = () => this.#attempt === attempt
    const fail = (message: TextKey) => {
      if (!isCurrent()) return
      this.#attempt = undefined
      this.state.setState({ phase: 'idle' })
      listener.say(message)
    }
    // A search for the hub would come before the one for the tool.
    dropWarm()
    const end = new AbortController()
    const session = openCaptureTool(event => isCurrent() && this.#hear(event, listener), {
      signal: end.signal,
      onClosed: () => fail('doors.radioCaptureLost'),
    })
    const attempt: Attempt = { end, session }
    this.#attempt = attempt
    this.state.setState({ phase: 'scanning' })
    listener.say('doors.radioCaptureScan')

    if (!(await session)) return fail('doors.radioCaptureNone')
    if (!isCurrent()) return
    this.state.setState({ phase: 'listening' })
    listener.say('doors.radioCaptureWait')
  }

  #hear(event: CaptureEvent, { read, say }: CaptureListener) {
    if (event.kind === 'code' || event.kind === 'status') this.state.setState({ band: event.band })
    if (event.kind === 'code') {
      read(event.code, event.t)
      say('doors.radioCaptureGot')
    }
    if (event.kind === 'non_ev1527') say('doors.radioCaptureNotEv')
    if (event.kind === 'sent') say('doors.radioTestSent')
  }

  /** Resolves once the tool has no link any more, nor one under way: the hub is next. */
  async stop(): Promise<void> {
    const attempt = this.#attempt
    if (attempt) {
      this.#attempt = undefined
      this.state.setState({ phase: 'idle' })
      attempt.end.abort()
      this.#ended = attempt.session.then(session => session?.close())
    }
    await this.#ended
  }

  setBand(band: RadioBand) {
    this.state.setState({ band })
    this.#tell(session => session.setBand(band))
  }

  testSend(code: string, periodUs: number) {
    this.#tell(session => session.testSend(code, periodUs))
  }

  /** The tool's own events tell what came of it; a lost link tells itself. */
  #tell(command: (session: CaptureSession) => Promise<unknown>) {
    this.#attempt?.session.then(session => session && command(session)).catch(() => {})
  }
}
