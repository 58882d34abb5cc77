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
