import { tr } from './lookup'

/** Null when the password is acceptable. */
export function validatePassword(password: string): string | null {
  if (password.length < 8) return tr('pw.error.tooShort')
  return /^[0-9]+$/.test(password) ? tr('pw.error.allNumeric') : null
}
