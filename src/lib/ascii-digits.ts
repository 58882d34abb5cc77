/** Persian and Arabic-Indic keyboards type digits of their own; codes, PINs and numbers are read in ASCII. */
export function toAsciiDigits(text: string | null | undefined): string {
  return (text ?? '').replace(/[۰-۹٠-٩]/g, digit => String(digit.charCodeAt(0) & 15))
}

/** What is left of a typed code or number without blanks, dashes and words. */
export const onlyDigits = (text: string | null | undefined) => toAsciiDigits(text).replace(/\D/g, '')
