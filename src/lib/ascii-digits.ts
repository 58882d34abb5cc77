/** Persian and Arabic-Indic keyboards type digits of their own; codes, PINs and numbers are read in ASCII. */
export function toAsciiDigits(text: string | null | undefined): string {
  return (text ?? '').replace(/[۰-۹٠-٩]/g, digit => String(digit.charCodeAt(0) & 15))
}
