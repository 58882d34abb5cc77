/** The phone of this page, which lives in the frame: what a person sees of it and does to it. */
const byId = id => document.getElementById(id)
const element = (tag, properties, ...children) => {
  const made = Object.assign(document.createElement(tag), properties)
  made.append(...children)
  return made
}

const TAGS = {
  'a sticker': () => '04A1B2C3D4E5F6',
  'a key fob': () => '049182736455AA',
  'a watch': () => 'W1029384756',
  // Its number is another one each time.
  'a bank card': () => `08${Math.random().toString(16).slice(2, 8)}`,
}

const frame = byId('phone')
const number = new URLSearchParams(location.search).get('phone') ?? '1'
frame.src = `app?phone=${number}`
byId('other-phone').href = `?phone=${Number(number) + 1}`

const hand = (name, ...args) => frame.contentWindow.postMessage({ hand: name, args }, '*')

byId('back').onclick = () => hand('pressBack')
byId('home-key').onclick = () => hand('goHome')
byId('close').onclick = () => hand('closeApp')
byId('open-app').onclick = () => hand('openApp')
byId('bluetooth').onchange = ({ target }) =>
  hand('set', { bluetooth: target.checked ? 'PoweredOn' : 'PoweredOff' })
byId('network').onchange = ({ target }) => hand('set', { online: target.checked })
byId('credential').onchange = ({ target }) => hand('set', { credential: target.value })
byId('new-widget').onchange = ({ target }) => {
  hand('placeWidget', target.value)
  target.value = ''
}
byId('link').onsubmit = event => {
  event.preventDefault()
  hand('openLink', event.target.elements[0].value)
}
for (const [name, uid] of Object.entries(TAGS))
  byId('tags').append(
    element('button', { type: 'button', textContent: name, onclick: () => hand('touchTag', uid()) }),
  )
const tagSays = byId('tags').appendChild(element('output', {}))

const noticeCard = ({ id, title, body, isProgress, buttons }) =>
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

/** Draws a list anew only when it has changed, or a button would vanish under the mouse. */
const drawn = {}
function draw(id, items, draw) {
  const state = JSON.stringify(items)
  if (drawn[id] === state) return
  drawn[id] = state
  byId(id).replaceChildren(...items.map(draw))
}

addEventListener('message', ({ source, data }) => {
  if (source !== frame.contentWindow || !data.now) return
  byId('home').hidden = data.isAppInFront
  draw('notices', data.notices, noticeCard)
  byId('no-notices').hidden = data.notices.length > 0
  draw('widgets', data.widgets, widget)
  tagSays.value = data.tagSays
  byId('bluetooth').checked = data.now.bluetooth === 'PoweredOn'
  byId('network').checked = data.now.online
  byId('credential').value = data.now.credential
})
