export type ColourSet = typeof colors
export type GlassPalette = typeof glassLight

export const colors = {
  accent: '#0968FE',
  accentSoft: 'rgba(9,104,254,0.10)',
  accentBorder: 'rgba(9,104,254,0.22)',
  accentGlow: 'rgba(9,104,254,0.28)',
  warm: '#E8890C',
  warmInk: '#B45309',
  warmSoft: 'rgba(240,150,50,0.14)',
  bg: '#EEF2FA',
  bg2: '#E4EAF5',
  navBg: 'rgba(255,255,255,0.92)',
  /** Opaque; also the fill of glass when the phone asks for reduced transparency. */
  surface: '#FFFFFF',
  surface2: '#F4F7FC',
  surface3: '#E7ECF6',
  border: 'rgba(16,32,64,0.10)',
  borderStrong: 'rgba(16,32,64,0.18)',
  text: '#0F172A',
  textDim: '#5B6B84',
  textFaint: '#8896AB',
  ok: '#0B7A53',
  danger: '#D92D20',
  dangerSoft: 'rgba(217,45,32,0.14)',
  onAccent: '#FFFFFF',
  onDanger: '#FFFFFF',
  avatarPalette: ['#0B7A53', '#7C3AED', '#2563EB', '#DB2777', '#C2410C', '#0891B2'],
}

export const darkColors: ColourSet = {
  accent: '#3B82F6',
  accentSoft: 'rgba(59,130,246,0.14)',
  accentBorder: 'rgba(59,130,246,0.32)',
  accentGlow: 'rgba(59,130,246,0.35)',
  warm: '#F59E0B',
  warmInk: '#FBBF24',
  warmSoft: 'rgba(245,158,11,0.16)',
  bg: '#0B1220',
  bg2: '#0F1932',
  navBg: 'rgba(19,28,46,0.92)',
  surface: '#131C2E',
  surface2: '#1A2438',
  surface3: '#22304A',
  border: 'rgba(255,255,255,0.09)',
  borderStrong: 'rgba(255,255,255,0.18)',
  text: '#F5F7FB',
  textDim: '#C3CBD8',
  textFaint: '#96A1B3',
  ok: '#34D399',
  danger: '#F87171',
  dangerSoft: 'rgba(248,113,113,0.16)',
  onAccent: '#FFFFFF',
  onDanger: '#FFFFFF',
  avatarPalette: ['#34D399', '#A78BFA', '#60A5FA', '#F472B6', '#FB923C', '#22D3EE'],
}

export const glassLight = {
  /** Fills of a card and of a bar or sheet where nothing is blurred behind them. */
  card: 'rgba(255,255,255,0.72)',
  bar: 'rgba(255,255,255,0.86)',
  /** Tints over a live blur. */
  cardBlur: 'rgba(255,255,255,0.47)',
  barBlur: 'rgba(255,255,255,0.39)',
  btn: 'rgba(255,255,255,0.50)',
  border: 'rgba(255,255,255,0.45)',
  /** Light on the top edge of a button. */
  spec: 'rgba(255,255,255,0.75)',
  /** A selected pill, and what is written on it. */
  hi: '#FFFFFF',
  hiTint: '#0968FE',
  well: 'rgba(255,255,255,0.42)',
  offTrack: 'rgba(16,32,64,0.22)',
  sheenTop: 'rgba(255,255,255,0.30)',
  sheenBottom: 'rgba(255,255,255,0.06)',
  rim: 'rgba(255,255,255,0.60)',
  specInner: 'rgba(255,255,255,0.70)',
  innerShade: 'rgba(16,32,64,0.04)',
  scrim: 'rgba(10,18,34,0.37)',
}

export const glassDark: GlassPalette = {
  card: 'rgba(22,28,44,0.72)',
  bar: 'rgba(24,30,46,0.88)',
  cardBlur: 'rgba(18,24,40,0.40)',
  barBlur: 'rgba(14,20,36,0.40)',
  btn: 'rgba(255,255,255,0.10)',
  border: 'rgba(255,255,255,0.12)',
  spec: 'rgba(255,255,255,0.18)',
  hi: '#26324B',
  hiTint: '#8AB4FF',
  well: 'rgba(255,255,255,0.10)',
  offTrack: 'rgba(255,255,255,0.20)',
  sheenTop: 'rgba(255,255,255,0.05)',
  sheenBottom: 'rgba(255,255,255,0.02)',
  rim: 'rgba(255,255,255,0.28)',
  specInner: 'rgba(255,255,255,0.16)',
  innerShade: 'rgba(0,0,0,0.22)',
  scrim: 'rgba(0,0,0,0.56)',
}

/** What is written on the colour of a hold control: white, but for the amber of the dark look, which is too light. */
export const inkOn = (tint: string) => (tint === darkColors.warmInk ? darkColors.bg : '#FFFFFF')

/** Green of the controls that drive another output than the main door, and of a completed hold. */
export const okCtl = { light: '#0B7A53', dark: '#059669' }
