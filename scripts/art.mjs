import { readFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { findBrowser } from './browser.mjs'

/** Draws the pictures that the phone's system needs as PNG from the brand mark: `node scripts/art.mjs`. */
const mark = readFileSync('assets/brand/mark.svg', 'utf8')
const BLUE = '#0A5CE8'
const pictures = [
  { file: 'icon', size: 1024, markSize: 860, background: BLUE },
  // The system cuts any shape out of this one: only its middle is sure to be seen.
  { file: 'icon-front', size: 1024, markSize: 620, background: 'transparent' },
  { file: 'splash', size: 800, markSize: 800, background: 'transparent' },
  // Of a notice's icon the system takes the outline.
  { file: 'notice', size: 96, markSize: 100, background: 'transparent' },
]

const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage()
for (const { file, size, markSize, background } of pictures) {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(
    `<style>body{margin:0;height:100vh;display:grid;place-items:center;background:${background}}
    svg{width:${markSize}px}</style>${mark}`,
  )
  await page.screenshot({ path: `assets/${file}.png`, omitBackground: true })
}
await browser.close()
