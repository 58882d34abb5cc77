export { ArrangeBar, ArrangeGroupCard, DragHandle } from './arrange-bar'
export { Sortable } from './sortable'
export { ARRANGE_HOLD_MS } from './sortable-item'
