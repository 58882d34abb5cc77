/**
 * For glass that stands on the lower edge of the screen. Spread it into an inline style: in browsers the glass's own
 * radius, which is inline, wins over a style sheet.
 */
export const SQUARE_BOTTOM = { borderBottomLeftRadius: 0, borderBottomRightRadius: 0 }
