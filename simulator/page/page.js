/** The page beside the phone: it shows the world twice a second and passes on what the person does. */
const LOOK_MS = 500
/**
 * Shortest time that the lamp shows a pulse; a brief one could otherwise pass between two looks.
 */
const LAMP_MS = 2000
/**
 * The slider holds the signal without its minus sign, so 60 means -60 dBm. This position means no
 * signal at all and travels as null.
 */
const OUT_OF_REACH = 101
/** The first firmware that joins a Wi-Fi network. */
const NETWORK_FIRMWARE = 14

/**
 * Names by the opcode of a pulse; showHub calls any other opcode a remote button.
 */
const OUTPUTS = { 0: 'Main relay', 10: 'Second relay', 11: 'Strobe', 12: 'Radio code' }

const byId = id => document.getElementById(id)
/** As a person in Iran types it. */
const local = phone => phone.replace(/^98(\d{3})(\d{3})/, '0$1 $2 ')
const element = (tag, text) => Object.assign(document.createElement(tag), { textContent: text })

/**
 * The path is relative, so a page at /w/home/ posts to /w/home/hands/NAME and reaches its own
 * world. The arguments travel as one JSON array, which the server spreads after the home. A
 * refusal throws with the server's text.
 */
async function hand(name, ...args) {
  const answer = await fetch(`hands/${name}`, { method: 'POST', body: JSON.stringify(args) })
  if (!answer.ok) throw new Error(await answer.text())
  return answer.json()
}

// The box shows that the server is on, while the hand takes offline, hence the negation here and
// again in look.
byId('server').onchange = ({ target }) => hand('setServerOffline', !target.checked)
byId('give-hub').onclick = () => hand('giveHub')
byId('wavering').onchange = ({ target }) => hand('setWavering', target.checked)
byId('real-radio').onchange = ({ target }) => hand('setRealisticRadio', target.checked)
// Emptying the choice lets the same scene be picked twice in a row, as a select reports only
// changes.
byId('scenes').onchange = ({ target }) => {
  hand('addScene', target.value)
  target.value = ''
}
// The module waits here, so the first look comes after the scenes are listed; if this call fails,
// the loop below never starts.
byId('scenes').append(
  ...(await hand('scenes')).map(name => Object.assign(element('option', name), { value: name })),
)

/**
 * By hub id, the function that finds an element within that hub's card.
 */
const cards = new Map()

/**
 * Makes a card from the template the first time an id is seen and then reuses it, so its handlers
 * are attached once and a slider survives the looks that go on during a drag.
 */
function cardOf(id) {
  const known = cards.get(id)
  if (known) return known
  const card = byId('hub').content.cloneNode(true).firstElementChild
  const part = name => card.querySelector(name)
  part('.distance').oninput = ({ target }) =>
    hand('moveHub', id, target.valueAsNumber === OUT_OF_REACH ? null : -target.valueAsNumber)
  part('.open').onchange = ({ target }) => hand('moveDoor', id, target.checked)
  part('.online').onchange = ({ target }) => hand('connectHub', id, target.checked)
  part('.silent').onchange = ({ target }) => hand('silenceSensor', id, target.checked)
  cards.set(id, part)
  byId('hubs').append(card)
  return part
}

function showHub({ id, name, firmware, rssi, online, door, sensorSilent, pulses }) {
  const part = cardOf(id)
  part('h3').textContent = name
  part('small').textContent = `${id} · ${firmware ? `firmware ${firmware}` : 'legacy'}`
  // A slider in use is left alone, or the next look would pull it back under the hand.
  if (document.activeElement !== part('.distance')) part('.distance').valueAsNumber = -(rssi ?? -OUT_OF_REACH)
  part('.reach').textContent = rssi === null ? 'out of reach' : `${rssi} dBm`
  part('.open').checked = door.open === true
  part('.silent').checked = sensorSilent
  part('.sensor').hidden = !door.paired
  part('.online').checked = online
  part('.online').disabled = firmware < NETWORK_FIRMWARE
  // A pulse of 500 ms lights the lamp for 2000, one of 3000 ms for its whole length.
  part('.lamp').classList.toggle(
    'lit',
    pulses.some(({ at, ms }) => Date.now() < at + Math.max(ms, LAMP_MS)),
  )
  part('.pulses').replaceChildren(
    ...pulses.toReversed().map(({ opcode, ms, at, over }) => {
      const output = OUTPUTS[opcode] ?? `Remote button ${opcode}`
      const road = over === 'ble' ? 'Bluetooth' : 'the server'
      return element('li', `${new Date(at).toLocaleTimeString()}  ${output}, ${ms} ms, over ${road}`)
    }),
  )
}

async function look() {
  const { sms, people, houses, serverOffline, radio, hubs } = await hand('look')
  byId('no-sms').hidden = sms.length > 0
  byId('sms').replaceChildren(
    ...sms.toReversed().map(({ phone, text }) => element('li', `${local(phone)}: ${text}`)),
  )
  byId('people').replaceChildren(
    ...people.map(({ name, phone, password }) =>
      element('li', [name, local(phone), password && `password ${password}`].filter(Boolean).join(' · ')),
    ),
  )
  byId('server').checked = !serverOffline
  byId('wavering').checked = radio.wavers
  byId('real-radio').checked = radio.isSlow
  byId('give-hub').disabled = houses.length === 0
  byId('give-hub').textContent = `Give “${houses.at(-1)}” a hub that is ready to open its door`
  hubs.forEach(showHub)
}

// The pause starts only when a look has ended, so looks never overlap on a slow server. A failed
// one is logged and the next still comes.
for (;;) {
  await look().catch(console.error)
  await new Promise(resolve => setTimeout(resolve, LOOK_MS))
}
