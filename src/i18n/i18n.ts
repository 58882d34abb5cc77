export { isTextKey, type TextKey } from './dictionaries/dictionary'
export { clockDigits, decimalDigits, faDigits, inDigits } from './digits'
export { ltrIsolate, rlm, rtlParagraph, useChevrons, useRlm, useRowDir } from './direction'
export { type AppLang, isRtl, useLangStore } from './language'
export { type TextParams, tr, translate, useT } from './lookup'
export {
  APPROX_WINDOW_MS,
  fmtAgoL,
  fmtApproxL,
  fmtClockL,
  fmtDateL,
  fmtDuration,
  fmtSinceL,
  formatCountdown,
  needsYear,
} from './time-texts'
