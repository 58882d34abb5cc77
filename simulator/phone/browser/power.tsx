/** Stands before the router's own start (metro.config.js): the person can close the app and open it again. */
import { ctx } from 'expo-router/_ctx'
import { ExpoRoot } from 'expo-router/build/ExpoRoot'
import { renderRootComponent as render } from 'expo-router/build/renderRootComponent.js'
import type { ComponentType } from 'react'
import { worldAt } from '../../socket-link'
import { phone } from '../device'
import { obeyThePage } from './hands'
import { followLinks, pathOf } from './links'
import { pageWorld } from './page-world'
import { followTextSize } from './text-size'

export function renderRootComponent(App: ComponentType) {
  phone.isAppOpen = false
  phone.join(worldAt(`${pageWorld().replace('http', 'ws')}/phone`))
  obeyThePage()
  followTextSize()

  phone.launch = async () => {
    phone.isAppOpen = true
    phone.startLink = phone.link?.path ?? null
    const path = phone.link && (await pathOf(phone.link))
    phone.link = null
    // A link that opens the app is where its router begins.
    render(path ? () => <ExpoRoot context={ctx} location={path} /> : App)
    followLinks()
  }
  if (phone.kept('isClosed')) return
  const again = phone.kept<string>('linkOfReload')
  phone.keep('linkOfReload', null)
  if (again) phone.openLink(again)
  else phone.openApp()
}
