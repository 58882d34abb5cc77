import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'
import { run } from './run.mjs'

/** The first is made for tests: without windows to draw it starts twice as fast. */
const NAMES = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
]

const runs = path => {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

const onPath = () =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => NAMES.map(name => join(folder, name)))
    .find(runs)

/** Root, or somebody whose sudo asks nothing. */
const mayInstall = () => process.getuid?.() === 0 || spawnSync('sudo', ['-n', 'true']).status === 0

function installByPackageManager() {
  if (process.platform !== 'linux' || spawnSync('apt-get', ['--version']).status !== 0 || !mayInstall())
    return
  console.log('Installing Chromium with apt-get…')
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo']
  const [command, ...args] = [...asRoot, 'apt-get']
  spawnSync(command, [...args, 'update', '-qq'], { stdio: ['ignore', 'ignore', 'inherit'] })
  for (const name of NAMES.slice(0, 2)) {
    const { status } = spawnSync(command, [...args, 'install', '-y', '-qq', name], {
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    if (status === 0) return
  }
}

/** The path of a Chromium, installed first where there is none. */
export function findBrowser() {
  const own = chromium.executablePath()
  const found = () => process.env.CHROMIUM || onPath() || (runs(own) ? own : undefined)
  if (!found()) installByPackageManager()
  if (!found()) run('playwright', ['install', 'chromium'])
  const path = found()
  if (path) return path
  console.error('The journeys need Chromium. Install it, or name its path in the variable CHROMIUM.')
  process.exit(1)
}
