export { toAsciiDigits } from '@/lib/ascii-digits'
export { apiErrorMessage, isNetworkError, validatePassword } from './error-texts'
export {
  formatPhoneNumber,
  isStoredPhoneNumber,
  normalizePhoneNumber,
  type PhoneProblem,
  phoneNumberProblem,
  validatePhoneNumber,
} from './phone-numbers'
export { fmtExactTime } from './time-texts'
