export interface GlassVariant {
  n: number
  name: string
  /** 2 blurs what lies behind, 3 bends it too. */
  lvl: 2 | 3
  /** 0 to 100. */
  blur: number
  fill: string
  /** Level 3 only. */
  bend?: number
  rim?: number
  dark?: boolean
}

export const GLASS_VARIANTS: GlassVariant[] = [
  { n: 1, name: 'Frost', lvl: 2, blur: 45, fill: 'rgba(255,255,255,0.3)' },
  { n: 2, name: 'Frost plus', lvl: 2, blur: 55, fill: 'rgba(255,255,255,0.38)' },
  { n: 3, name: 'Today: bar', lvl: 2, blur: 45, fill: 'rgba(255,255,255,0.39)' },
  { n: 4, name: 'Today: card', lvl: 2, blur: 29, fill: 'rgba(255,255,255,0.47)' },
  { n: 5, name: 'Milky', lvl: 2, blur: 60, fill: 'rgba(255,255,255,0.5)' },
  { n: 6, name: 'Thick milk', lvl: 2, blur: 85, fill: 'rgba(255,255,255,0.65)' },
  { n: 7, name: 'Heavy blur, clear', lvl: 2, blur: 80, fill: 'rgba(255,255,255,0.15)' },
  { n: 8, name: 'Cool frost', lvl: 2, blur: 60, fill: 'rgba(220,232,255,0.5)' },
  { n: 9, name: 'Lens subtle', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.4)', bend: 6, rim: 0.3 },
  { n: 10, name: 'Lens soft', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.45)', bend: 10, rim: 0.5 },
  { n: 11, name: 'Lens strong', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.4)', bend: 16, rim: 0.6 },
  { n: 12, name: 'Lens deep', lvl: 3, blur: 80, fill: 'rgba(255,255,255,0.25)', bend: 24, rim: 0.7 },
  { n: 13, name: 'Lens, less fill', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.3)', bend: 12, rim: 0.6 },
  { n: 14, name: 'Lens frosted', lvl: 3, blur: 80, fill: 'rgba(255,255,255,0.3)', bend: 12, rim: 0.5 },
  { n: 15, name: 'Lens milky', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.55)', bend: 12, rim: 0.5 },
  { n: 16, name: 'Lens bright rim', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.4)', bend: 10, rim: 1 },
  { n: 17, name: 'Lens no rim', lvl: 3, blur: 60, fill: 'rgba(255,255,255,0.45)', bend: 10, rim: 0 },
  { n: 18, name: 'Lens wide bend', lvl: 3, blur: 80, fill: 'rgba(255,255,255,0.25)', bend: 30, rim: 0.5 },
  {
    n: 19,
    name: 'Lens clear-ish (like #7)',
    lvl: 3,
    blur: 80,
    fill: 'rgba(255,255,255,0.15)',
    bend: 14,
    rim: 0.8,
  },
  { n: 20, name: 'Lens cool tint', lvl: 3, blur: 60, fill: 'rgba(200,220,255,0.5)', bend: 12, rim: 0.5 },
  { n: 21, name: 'Dark glass', lvl: 2, blur: 60, fill: 'rgba(14,20,36,0.5)', dark: true },
  { n: 22, name: 'Dark deep', lvl: 2, blur: 60, fill: 'rgba(14,20,36,0.55)', dark: true },
  {
    n: 23,
    name: 'Dark lens (like #22)',
    lvl: 3,
    blur: 60,
    fill: 'rgba(14,20,36,0.55)',
    bend: 12,
    rim: 0.4,
    dark: true,
  },
  {
    n: 24,
    name: 'Dark soft lens',
    lvl: 3,
    blur: 80,
    fill: 'rgba(14,20,36,0.4)',
    bend: 16,
    rim: 0.5,
    dark: true,
  },
  { n: 25, name: 'Blue glass', lvl: 2, blur: 55, fill: 'rgba(10,104,254,0.32)' },
  { n: 26, name: 'Blue lens', lvl: 3, blur: 60, fill: 'rgba(10,104,254,0.3)', bend: 12, rim: 0.6 },
  { n: 27, name: 'Mint lens', lvl: 3, blur: 60, fill: 'rgba(60,200,150,0.32)', bend: 12, rim: 0.5 },
  { n: 28, name: 'Warm lens', lvl: 3, blur: 60, fill: 'rgba(255,190,120,0.35)', bend: 12, rim: 0.5 },
]

/** A sheet covers more than a bar, so it blurs and hides more. */
export const ofSheet = ({ blur, fill }: GlassVariant) => ({
  blur: Math.min(100, blur + 15),
  fill: fill.replace(/[\d.]+(?=\))/, alpha => Math.min(0.9, Number(alpha) * 1.35).toFixed(3)),
})

export const captionOf = ({ lvl, blur, fill, bend, rim }: GlassVariant) =>
  `L${lvl} · blur ${blur} · fill ${fill.slice('rgba('.length, -1)}${lvl === 3 ? ` · bend ${bend} · rim ${rim}` : ''}`
