/** Digits and small letters. To tell installations and entries apart, not to keep anything secret. */
export const randomId = (length: number) =>
  Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join('')
