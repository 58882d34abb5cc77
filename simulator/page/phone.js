/** The phone of this page, which lives in the frame: what a person sees of it and does to it. */
import { byId, cards, drawArrived, drawList, element } from './draw.js'

const TAGS = {
  'a sticker': () => '04A1B2C3D4E5F6',
  'a key fob': () => '049182736455AA',
  'a watch': () => 'W1029384756',
  // Its number is another one each time.
  'a bank card': () => `08${Math.random().toString(16).slice(2, 8)}`,
}

/**
 * With ?phone=2 the frame loads app?phone=2, which the server redirects to the app with this
 * world's name added, and the link beside it leads to phone 3.
 */
const frame = byId('phone')
const number = new URLSearchParams(location.search).get('phone') ?? '1'
frame.src = `app?phone=${number}`
byId('other-phone').href = `?phone=${Number(number) + 1}`

/** The id of whoever is signed in on it. */
export let signedIn

/**
 * Sends without waiting for an answer: what came of it shows when the frame next posts its state.
 * The target is "*" because the app may be served from another origin than this page.
 */
const hand = (name, ...args) => frame.contentWindow.postMessage({ hand: name, args }, '*')

byId('back').onclick = () => hand('pressBack')
byId('home-key').onclick = () => hand('goHome')
byId('close').onclick = () => hand('closeApp')
byId('open-app').onclick = () => hand('openApp')

/** The phone's settings that are on or off, with their two values. */
const SWITCHES = {
  bluetooth: ['PoweredOn', 'PoweredOff'],
  online: [true, false],
  locationOn: [true, false],
  nfc: ['on', 'off'],
  nfcLaunch: ['yes', 'no'],
}
// The same pairs serve both ways: here a box becomes one of the two values, and in the message
// listener the first value becomes a tick.
for (const [name, [on, off]] of Object.entries(SWITCHES))
  byId(name).onchange = ({ target }) => hand('set', { [name]: target.checked ? on : off })
byId('credential').onchange = ({ target }) => hand('set', { credential: target.value })
byId('fontScale').onchange = ({ target }) => hand('set', { fontScale: Number(target.value) })

byId('new-widget').onchange = ({ target }) => {
  hand('placeWidget', target.value)
  target.value = ''
}
// Without preventDefault the browser would submit the form and load the page anew, and the phone
// in the frame with it.
byId('link').onsubmit = event => {
  event.preventDefault()
  hand('openLink', event.target.elements[0].value)
}
// The uid is made at the click, not when the button is drawn, so a bank card differs at each
// touch.
for (const [name, uid] of Object.entries(TAGS))
  byId('tags').append(
    element('button', { type: 'button', textContent: name, onclick: () => hand('touchTag', uid()) }),
  )
const tagSays = byId('tags').appendChild(element('output', {}))

// Pressing the notice itself sends null as the action, its buttons send their own. One that shows
// progress gets no Dismiss button.
cards.notice = ({ id, title, body, isProgress, buttons }) =>
  element(
    'li',
    {},
    element(
      'button',
      { onclick: () => hand('pressNotice', id, null) },
      title ?? '',
      element('p', { textContent: body }),
    ),
    ...buttons.map(({ action, label }) =>
      element('button', { textContent: label, onclick: () => hand('pressNotice', id, action) }),
    ),
    ...(isProgress
      ? []
      : [element('button', { textContent: 'Dismiss', onclick: () => hand('dismissNotice', id) })]),
  )

const widget = ({ buttons }) =>
  element(
    'div',
    {},
    ...buttons.map(({ id, name, text }) =>
      element(
        'button',
        { onclick: () => hand('pressWidget', id) },
        name,
        element('small', { textContent: text }),
      ),
    ),
    buttons.length ? '' : 'No door yet',
  )

// Takes messages only from the phone's frame, and of those only the ones that carry its settings
// in "now". Each brings the whole state, so everything is set from it and nothing is added up.
addEventListener('message', ({ source, data }) => {
  if (source !== frame.contentWindow || !data.now) return
  byId('home').hidden = data.isAppInFront
  signedIn = data.signedIn
  drawArrived(
    'notices',
    data.notices.map(notice => ({ kind: 'notice', ...notice })),
  )
  drawList(byId('widgets'), data.widgets, widget)
  tagSays.value = data.tagSays
  // A box is ticked only on an exact match with the first value; anything else counts as off.
  for (const [name, [on]] of Object.entries(SWITCHES)) byId(name).checked = data.now[name] === on
  byId('credential').value = data.now.credential
  byId('fontScale').value = data.now.fontScale
})
