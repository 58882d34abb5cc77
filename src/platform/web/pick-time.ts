import type { SystemPages } from '../contract'
import { showDialog } from './dialog'

const MINUTE_MS = 60_000

export const pickTime: SystemPages['pickTime'] = async (minutes, labels) => {
  const time = document.createElement('input')
  time.type = 'time'
  time.required = true
  // On a Persian page Safari would put the minutes before the hour.
  time.dir = 'ltr'
  time.valueAsNumber = minutes * MINUTE_MS
  time.style.cssText = 'font: 32px system-ui'
  return (await showDialog(time, labels)) ? time.valueAsNumber / MINUTE_MS : null
}
