export const radius = {
  card: 22,
  cardInner: 14,
  button: 40,
  buttonMd: 16,
  buttonSm: 12,
  nav: 26,
  field: 14,
  toggle: 16,
  chip: 11,
  xs: 7,
  section: 9,
  full: 999,
}

/**
 * For glass that stands on the lower edge of the screen. Spread it into an inline style: in browsers the glass's own
 * radius, which is inline, wins over a style sheet.
 */
export const SQUARE_BOTTOM = { borderBottomLeftRadius: 0, borderBottomRightRadius: 0 }
