import type * as c from '@/platform/contract'
import { Signal } from '../signal'
import type { Phone } from './device'

interface ListedNotice extends c.Notice {
  channel: string
  /** Stays when it is tapped. */
  isProgress: boolean
  buttons: { action: string; label: string; link?: string }[]
  /** How it announced itself. */
  banner: boolean
  sound: string | null
}

export type ArrivingNotice = Partial<ListedNotice> & Pick<ListedNotice, 'title' | 'body'>

const showFully = () => ({ banner: true, sound: true })

const complete = (notice: ArrivingNotice) => ({
  id: `push-${crypto.randomUUID()}`,
  data: {},
  at: Date.now(),
  channel: 'default',
  isProgress: false,
  buttons: [],
  ...notice,
})

/** The phone's list of notices. It outlives the app, and so do the channels. */
export class NoticeList {
  readonly #phone: Phone
  readonly received = new Signal<c.Notice>()
  readonly tapped = new Signal()
  /** The last tap, until the app has heard of it. */
  tap: c.NoticeTap | null = null
  #pressed: c.NoticeTap | null = null
  presentation: (notice: c.Notice) => c.NoticePresentation = showFully

  constructor(phone: Phone) {
    this.#phone = phone
  }

  get listed() {
    return this.#phone.kept<ListedNotice[]>('notices') ?? []
  }

  get channels() {
    return this.#phone.kept<Record<string, c.NoticeChannel>>('channels') ?? {}
  }

  /** The app's first word on a channel counts; afterwards it belongs to the person. */
  createChannel(channel: c.NoticeChannel) {
    this.#phone.keep('channels', { [channel.id]: channel, ...this.channels })
  }

  /** What a person can do in the phone's settings. */
  setImportance(id: string, importance: c.NoticeImportance) {
    const channel = this.channels[id]
    if (!channel) throw new Error(`No channel "${id}"`)
    this.#phone.keep('channels', { ...this.channels, [id]: { ...channel, importance } })
  }

  /** One that the app posts, or a push. In the foreground the app hears of both and says how they show. */
  arrive(arriving: ArrivingNotice) {
    const notice = complete(arriving)
    if (!this.#phone.isAppInFront) return this.list(notice)
    const presentation = this.presentation(notice)
    this.received.emit(notice)
    this.list(notice, presentation)
  }

  /** Shows it, unless the person has switched notices off, or those of this channel. */
  list(arriving: ArrivingNotice, { banner, sound } = showFully()) {
    const notice = complete(arriving)
    const channel = this.channels[notice.channel]
    if (channel?.importance === 'none' || !this.#phone.now.granted.includes('notifications')) return
    const heard =
      sound && !notice.isProgress && channel?.sound !== null ? (channel?.sound ?? 'default') : null
    this.#phone.keep('notices', [
      ...this.listed.filter(({ id }) => id !== notice.id),
      { ...notice, banner, sound: heard },
    ])
  }

  dismiss(id: string) {
    this.#phone.keep(
      'notices',
      this.listed.filter(notice => notice.id !== id),
    )
  }

  /** The person taps a notice or one of its buttons, which opens the app. */
  press(id: string, action: string | null = null) {
    const notice = this.listed.find(listed => listed.id === id)
    if (!notice) throw new Error(`No notice "${id}" is listed`)
    if (!notice.isProgress) this.dismiss(id)
    this.#pressed = { notice, action }
    this.tap = this.#pressed
    const link = notice.buttons.find(button => button.action === action)?.link
    if (link) this.#phone.openLink(link)
    else this.#phone.openApp()
    this.tapped.emit()
  }

  /** The text size was changed: the phone makes the app's window anew, and tells again what once opened it. */
  repeatTap() {
    this.tap = this.#pressed
    this.tapped.emit()
  }
}

export function createNotices(phone: Phone): c.Notices {
  const list = phone.notices
  return {
    pushToken: () => phone.faults.around('push token', () => phone.pushToken),
    createChannel: async channel => list.createChannel(channel),
    channelImportance: async id => list.channels[id]?.importance ?? null,
    post: async notice => list.arrive(notice),
    dismiss: async id => list.dismiss(id),
    listed: async () => list.listed,
    setPresentation: rule => {
      list.presentation = rule
      phone.untilAppEnds(() => {
        list.presentation = showFully
      })
    },
    onReceived: listener => phone.untilAppEnds(list.received.subscribe(listener)),
    onTap: listener => {
      const tell = () => {
        const { tap } = list
        list.tap = null
        if (tap) listener(tap)
      }
      const stop = phone.untilAppEnds(list.tapped.subscribe(tell))
      tell()
      return stop
    },
  }
}
