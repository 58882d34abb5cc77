import { phone } from '../device'
import type { WidgetKind } from '../native/native-unlock'
import type { Surroundings } from '../surroundings'

/** What a person does to this phone from the page around it. */
const hands = {
  set: (change: Partial<Surroundings>) => phone.set(change),
  pressBack: () => phone.goBack(),
  goHome: () => phone.set({ appState: 'background' }),
  openApp: () => phone.openApp(),
  closeApp: () => phone.closeApp(),
  openLink: (url: string) => phone.openLink(url),
  pressNotice: (id: string, action: string | null) => phone.notices.press(id, action),
  dismissNotice: (id: string) => phone.notices.dismiss(id),
  placeWidget: (kind: WidgetKind) => phone.nativeUnlock.placeWidget(kind),
  pressWidget: (id: string) => phone.nativeUnlock.press(id),
  touchTag: (uid: string) => phone.nativeUnlock.touchTag(uid),
}

const LOOK_MS = 250

const look = () => ({
  isAppInFront: phone.isAppInFront,
  /** The id of the person whom the app has named to its crash reporter. */
  signedIn: Number(phone.crashReports.user?.id),
  notices: phone.notices.listed.toReversed(),
  widgets: phone.nativeUnlock.widgets.map(kind => ({ kind, buttons: phone.nativeUnlock.buttons(kind) })),
  tagSays: phone.nativeUnlock.tagSays,
  now: phone.now,
})

/** Listens to the page that shows this phone in a frame, and tells it what there is to see. */
export function obeyThePage() {
  if (parent === window) return
  const telling = setInterval(() => parent.postMessage(look(), '*'), LOOK_MS)
  addEventListener('message', function obey({ source, data }) {
    if (source !== parent || !Object.hasOwn(hands, data?.hand)) return
    if (data.hand === 'closeApp') {
      // The next document goes on: what this one still did would be lost.
      clearInterval(telling)
      removeEventListener('message', obey)
    }
    const hand = hands[data.hand as keyof typeof hands] as (...args: unknown[]) => unknown
    hand(...data.args)
  })
}
