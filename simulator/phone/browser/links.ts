import { router } from 'expo-router'
import { phone } from '../device'

type Link = { path: string; initial: boolean }
type NativeIntent = { redirectSystemPath?(link: Link): string | null | Promise<string | null> }

/** The file in which the app has the first word on links from outside: on a phone the router asks it. */
const files = require.context('../../../src/routes', false, /\+native-intent\.tsx?$/)

/** Where a link leads, as on a phone: none when the app drops it. */
export async function pathOf(link: Link): Promise<string | undefined> {
  const [file] = files.keys()
  const intent: NativeIntent = file ? files(file) : {}
  const path = intent.redirectSystemPath ? await intent.redirectSystemPath(link) : link.path
  return path?.replace(/^\w+:\/+/, '/')
}

/** Links that come while the app runs. */
export function followLinks() {
  phone.linkOpened.subscribe(async () => {
    const path = phone.link && (await pathOf(phone.link))
    phone.link = null
    if (path) router.navigate(path as Parameters<typeof router.navigate>[0])
  })
}
