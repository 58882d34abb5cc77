import { readFileSync, writeFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { colors, darkColors } from '../src/ui/palette.ts'
import { findBrowser } from './browser.mjs'

/**
 * Draws the pictures that can't stay vectors: `npx node scripts/art.mjs`. The phone's system needs its own as PNG,
 * from the brand mark; the tiles show theirs beside photos, so they are pictures too, one in the colours of each look.
 */
const mark = readFileSync('assets/brand/mark.svg', 'utf8')
const BLUE = '#0A5CE8'
const system = [
  { file: 'icon', size: 1024, markSize: 860, background: BLUE },
  // The system cuts any shape out of this one: only its middle is sure to be seen.
  { file: 'icon-front', size: 1024, markSize: 620, background: 'transparent' },
  { file: 'splash', size: 800, markSize: 800, background: 'transparent' },
  // Of a notice's icon the system takes the outline.
  { file: 'notice', size: 96, markSize: 100, background: 'transparent' },
]

const looks = [
  {
    prefix: 'e3',
    ...colors,
    wall: '#D9E5FA',
    eaves: 'rgba(15,23,42,0.07)',
    frame: '#FFFFFF',
    step: '#B9CCF0',
    pane: '#CFE0FF',
    glare: 'rgba(255,255,255,0.45)',
    lamp: '#FFC873',
    shade: 'rgba(4,28,92,0.14)',
    tyre: '#1E2D4D',
  },
  {
    prefix: 'e3d',
    ...darkColors,
    wall: '#3D4C6B',
    eaves: 'rgba(0,0,0,0.14)',
    frame: '#1A2438',
    step: '#5A6B8E',
    pane: '#16233D',
    glare: 'rgba(59,130,246,0.30)',
    lamp: '#FFC05C',
    shade: 'rgba(4,18,60,0.20)',
    tyre: '#0B1220',
  },
]
/** Sharp where a tile is largest, on the densest screens. */
const TILE_HEIGHT = 600

const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage()
for (const { file, size, markSize, background } of system) {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(
    `<style>body{margin:0;height:100vh;display:grid;place-items:center;background:${background}}
    svg{width:${markSize}px}</style>${mark}`,
  )
  await page.screenshot({ path: `assets/${file}.png`, omitBackground: true })
}

for (const name of ['door', 'garage', 'car', 'ac']) {
  const drawing = readFileSync(`assets/tiles/${name}.svg`, 'utf8')
  for (const { prefix, ...colours } of looks) {
    const svg = drawing.replace(/var\(--(\w+)\)/g, (_, colour) => colours[colour])
    const picture = await page.evaluate(webp, { svg, height: TILE_HEIGHT })
    writeFileSync(`assets/images/art/${prefix}-${name}.webp`, Buffer.from(picture.split(',')[1], 'base64'))
  }
}
await browser.close()

/** Runs in the browser. */
async function webp({ svg, height }) {
  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.height = height
  canvas.width = (height * image.width) / image.height
  canvas.getContext('2d').drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/webp', 0.9)
}
