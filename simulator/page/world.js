/** The world around the phone: the page shows it twice a second and passes on what the person does. */
import { byId, cards, drawArrived, drawList, element } from './draw.js'
import { signedIn } from './phone.js'
import { drawRows } from './rows.js'

const LOOK_MS = 500
const LAMP_MS = 2000
const OUT_OF_REACH = 101

/** As a person in Iran types it. */
const local = phone => phone.replace(/^98(\d{3})(\d{3})/, '0$1 $2 ')

async function hand(name, ...args) {
  const answer = await fetch(`hands/${name}`, { method: 'POST', body: JSON.stringify(args) })
  if (!answer.ok) throw new Error(await answer.text())
  return answer.json()
}

/**
 * Both awaits at the top level hold the module back until the menu's content is known, before the
 * first look.
 */
const offers = await hand('offers')
const option = name => element('option', { value: name, textContent: name })
byId('bring').append(
  ...offers.things.map(option),
  element('optgroup', { label: 'More of a home' }, ...offers.scenes.map(option)),
)
// Looks at once instead of waiting for the loop, so that the new thing has a card to open. Without
// an id in the answer nothing is opened. signedIn is read at the moment of the choice, so it is
// whoever the phone last reported.
byId('bring').onchange = async ({ target }) => {
  const id = await hand('bring', target.value, signedIn)
  target.value = ''
  await look()
  if (id) cardOf(id)('summary').click()
}

cards.sms = ({ phone, text }) =>
  element(
    'li',
    {},
    element('small', { textContent: `SMS to ${local(phone)}` }),
    element('p', { textContent: text }),
  )

const person = ({ name, phone, password }) =>
  element(
    'li',
    {},
    element('span', { textContent: name }),
    local(phone),
    element('small', { textContent: password ? `password ${password}` : '' }),
  )

/**
 * By thing id, the finder of elements in its card. Cards are added but not taken away here.
 */
const things = new Map()

function cardOf(id) {
  const known = things.get(id)
  if (known) return known
  const card = byId('thing').content.cloneNode(true).firstElementChild
  const part = name => card.querySelector(name)
  part('.distance').oninput = ({ target }) =>
    hand('move', id, target.valueAsNumber === OUT_OF_REACH ? null : -target.valueAsNumber)
  things.set(id, part)
  byId('things').append(card)
  return part
}

/**
 * A signal has three states: undefined hides the distance row, null reads as out of reach with the
 * slider at 101, and -60 puts the slider at 60.
 */
function showThing({ id, name, rssi, lastAct, rows }) {
  const part = cardOf(id)
  part('b').textContent = name
  part('.row').hidden = rssi === undefined
  if (document.activeElement !== part('.distance')) part('.distance').valueAsNumber = -(rssi ?? -OUT_OF_REACH)
  part('.reach').textContent = rssi === undefined ? '' : rssi === null ? 'out of reach' : `${rssi} dBm`
  part('.last').textContent = lastAct
    ? `${lastAct.what}, ${new Date(lastAct.at).toLocaleTimeString('en-GB')}`
    : ''
  // A keypad's light of 1500 ms is stretched to 2000. It goes out at the first look after that, so
  // up to about half a second later.
  part('.lamp').classList.toggle(
    'lit',
    Boolean(lastAct) && Date.now() < lastAct.at + Math.max(lastAct.ms, LAMP_MS),
  )
  // drawRows adds the row's name, the control's label and the new value. A button has no value,
  // and JSON turns that gap into null.
  drawRows(part('.rows'), rows, (...use) => hand('use', id, ...use))
}

/**
 * The things in the answer hide the Map of the same name inside this function; cardOf still uses
 * the Map.
 */
async function look() {
  const { sms, people, installerPin, things, world } = await hand('look')
  drawArrived(
    'sms',
    sms.map(message => ({ kind: 'sms', ...message })),
  )
  drawList(byId('people'), people, person)
  byId('pin').textContent = installerPin
  things.forEach(showThing)
  drawRows(byId('world'), world, (...use) => hand('use', 'world', ...use))
}

for (;;) {
  await look().catch(console.error)
  await new Promise(resolve => setTimeout(resolve, LOOK_MS))
}
