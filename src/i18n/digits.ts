/** Writes the ASCII digits of a text as Persian ones. */
export const faDigits = (text: string) =>
  text.replace(/[0-9]/g, digit => String.fromCharCode(0x06f0 + Number(digit)))
