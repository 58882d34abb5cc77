export { toAsciiDigits } from '@/lib/ascii-digits'
export { isNetworkError } from '@/lib/http-failure'
export { apiErrorMessage } from './error-texts'
export { validatePassword } from './password-rule'
export {
  formatPhoneNumber,
  isStoredPhoneNumber,
  normalizePhoneNumber,
  type PhoneProblem,
  phoneNumberProblem,
  validatePhoneNumber,
} from './phone-numbers'
export { fmtExactTime } from './time-texts'
