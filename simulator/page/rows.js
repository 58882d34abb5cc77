/** Draws the rows of a thing (thing.ts): each has a name, what it says, and what a hand can do to it. */
import { element } from './draw.js'

const shapeOf = rows =>
  JSON.stringify(
    rows.map(({ name, controls = [] }) => [
      name,
      controls.map(({ label, value, from }) => [label, typeof value, from]),
    ]),
  )

const shapes = new WeakMap()

/** Draws them anew only when other rows or controls have come; else only the values change. */
export function drawRows(parent, rows, use) {
  const shape = shapeOf(rows)
  if (shapes.get(parent) !== shape) {
    shapes.set(parent, shape)
    parent.replaceChildren(...rows.map(row => drawRow(row, use)))
  }
  rows.forEach(({ says = '', controls = [] }, i) => {
    const row = parent.children[i]
    row.querySelector('output').textContent = says
    controls.forEach(({ value }, j) => {
      const input = row.querySelectorAll('button, input, select')[j]
      if (typeof value === 'boolean') input.checked = value
      else if (value !== undefined && document.activeElement !== input) input.value = value
    })
  })
}

const drawRow = ({ name, controls = [] }, use) =>
  element(
    'div',
    { className: 'row' },
    element('span', { textContent: name }),
    element(
      'div',
      {},
      element('output'),
      ...controls.map(control => drawControl(control, value => use(name, control.label, value))),
    ),
  )

function drawControl({ label, value, from }, use) {
  if (value === undefined)
    return element('button', { type: 'button', textContent: label, onclick: () => use() })
  if (typeof value === 'boolean')
    return element(
      'label',
      {},
      element('input', { type: 'checkbox', onchange: ({ target }) => use(target.checked) }),
      label,
    )
  const onchange = ({ target }) => use(target.value)
  return element(
    'label',
    {},
    label,
    from
      ? element('select', { onchange }, ...from.map(text => element('option', { textContent: text })))
      : element('input', { onchange }),
  )
}
