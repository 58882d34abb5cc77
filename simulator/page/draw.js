export const byId = id => document.getElementById(id)

export function element(tag, properties = {}, ...children) {
  const made = Object.assign(document.createElement(tag), properties)
  made.append(...children)
  return made
}

/** Draws a list anew only when it has changed, or a button would vanish under the mouse. */
const drawn = new WeakMap()
export function drawList(parent, items, draw) {
  const state = JSON.stringify(items)
  if (drawn.get(parent) === state) return
  drawn.set(parent, state)
  parent.replaceChildren(...items.map(draw))
}

/** How each kind of thing that arrives is drawn. */
export const cards = {}
const sources = {}

/** SMS of the world and notices of the phone, in one list, the newest first. */
export function drawArrived(source, items) {
  sources[source] = items
  const all = Object.values(sources).flat()
  all.sort((a, b) => b.at - a.at)
  drawList(byId('arrived'), all, item => cards[item.kind](item))
  byId('nothing-arrived').hidden = all.length > 0
}
