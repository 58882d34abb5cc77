import type { AppLang } from '@/i18n/language'
import {
  BURST_MAX_GAP_MS,
  BURST_MAX_REPEAT,
  BURST_MIN_GAP_MS,
  MAX_PULSE_MS,
  REMOTE_BUTTON_MIN_PULSE_MS,
} from '@/protocol/commands'
import { BLE_BURST_MIN_FW } from '@/protocol/firmware'

/** A receiver of gate remotes as the server describes it. */
export interface ReceiverProfileRecord {
  slug: string
  revision: number
  model_name: string
  min_firmware: number
  pulse_ms: number
  repeat: number
  gap_ms: number
  image_url: string
  button_x: number
  button_y: number
  indicator_x?: number | null
  indicator_y?: number | null
  instruction_fa: string
  instruction_en: string
  exit_instruction_fa: string
  exit_instruction_en: string
}

/** A place on a picture, as fractions of its width and height from the top left corner. */
export interface PicturePoint {
  x: number
  y: number
}

/** One model of receiver, and how it learns a remote button. */
export interface ReceiverProfile {
  id: string
  revision: number
  model: string
  /** The hub's. */
  minFirmware: number
  /** How the hub has to press its button, so that the receiver takes it for a remote that it should learn. */
  pattern: { pulseMs: number; repeat: number; gapMs: number }
  /** The address of a picture, 4:3. The built-in receiver has none: it is drawn. */
  image?: string
  /** Its learn button. */
  button: PicturePoint
  /** Its light, where it has one. */
  indicator?: PicturePoint
  /** How it starts to learn. */
  instruction: Record<AppLang, string>
  /** How to tell that it has stopped. */
  exitInstruction: Record<AppLang, string>
}

/** For as long as the server knows no models. */
export const BUNDLED_PARKING_RECEIVER: ReceiverProfile = {
  id: 'zemi-illustrated-receiver-v1',
  revision: 1,
  model: 'Zemi parking receiver',
  minFirmware: BLE_BURST_MIN_FW,
  pattern: { pulseMs: 500, repeat: 2, gapMs: 1000 },
  button: { x: 0.548, y: 0.692 },
  indicator: { x: 0.68, y: 0.692 },
  instruction: {
    en: 'Press the highlighted button on the receiver.',
    fa: 'دکمهٔ مشخص\u200cشده روی گیرنده را بزنید.',
  },
  exitInstruction: {
    en: 'If the receiver has a light, wait until it stops flashing. If it has no light, wait 5 seconds.',
    fa: 'اگر گیرنده چراغ دارد، صبر کنید تا چشمک\u200cزدن آن تمام شود. اگر چراغ ندارد، ۵ ثانیه صبر کنید.',
  },
}

export function receiverProfileFromDto(sent: ReceiverProfileRecord): ReceiverProfile {
  const { indicator_x: x, indicator_y: y } = sent
  return {
    id: sent.slug,
    revision: sent.revision,
    model: sent.model_name,
    minFirmware: sent.min_firmware,
    pattern: { pulseMs: sent.pulse_ms, repeat: sent.repeat, gapMs: sent.gap_ms },
    image: sent.image_url,
    button: { x: sent.button_x, y: sent.button_y },
    ...(x != null && y != null && { indicator: { x, y } }),
    instruction: { fa: sent.instruction_fa, en: sent.instruction_en },
    exitInstruction: { fa: sent.exit_instruction_fa, en: sent.exit_instruction_en },
  }
}

/** Whether a hub can press that pattern and a person can follow the rest. */
export function validReceiverProfile(profile: ReceiverProfile): boolean {
  const { id, revision, model, minFirmware, pattern, button, indicator } = profile
  const texts = [id, model, ...Object.values(profile.instruction), ...Object.values(profile.exitInstruction)]
  return (
    texts.every(text => typeof text === 'string' && text !== '') &&
    isWhole(revision, 1) &&
    isWhole(minFirmware, BLE_BURST_MIN_FW) &&
    isWhole(pattern.pulseMs, REMOTE_BUTTON_MIN_PULSE_MS, MAX_PULSE_MS) &&
    isWhole(pattern.repeat, 1, BURST_MAX_REPEAT) &&
    isWhole(pattern.gapMs, BURST_MIN_GAP_MS, BURST_MAX_GAP_MS) &&
    isOnPicture(button) &&
    (!indicator || isOnPicture(indicator))
  )
}

const isWhole = (value: number, least: number, most = Number.POSITIVE_INFINITY) =>
  Number.isInteger(value) && value >= least && value <= most

const isOnPicture = ({ x, y }: PicturePoint) =>
  [x, y].every(fraction => Number.isFinite(fraction) && fraction >= 0 && fraction <= 1)
