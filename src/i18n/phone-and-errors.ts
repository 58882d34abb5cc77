export { toAsciiDigits } from '@/lib/ascii-digits'
export { isNetworkError } from '@/lib/http-failure'
export { apiErrorMessage, validatePassword } from './error-texts'
export {
  formatPhoneNumber,
  isStoredPhoneNumber,
  normalizePhoneNumber,
  type PhoneProblem,
  phoneNumberProblem,
  validatePhoneNumber,
} from './phone-numbers'
export { fmtExactTime } from './time-texts'
